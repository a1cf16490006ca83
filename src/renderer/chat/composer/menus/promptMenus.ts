import type { Plugin } from '@tiptap/pm/state';
import type { PromptEditorOptions } from '../editor/editorOptions.ts';
import { emojiShortcodePlugin } from './emojiShortcodes.ts';
import { emoticonPlugin } from '../editor/emoticons.ts';
import { createPromptMenuCoordinator } from './menuCoordinator.ts';
import { emojiSource, mentionSource, skillSource } from './menuSources.tsx';
import { createSuggestionMenu, type MenuSource, type SuggestionMenu } from './suggestionMenu.ts';

/** The menus that the options ask for, and their plugins in the order in which they get a key. */
export function createPromptMenus(options: PromptEditorOptions, element: Element) {
  const { surface, mention, skill, emoji, replacesEmoticons } = options;
  const coordinator = createPromptMenuCoordinator(() => element);
  const menus: SuggestionMenu[] = [];
  const plugins: Plugin[] = [];
  const add = (source: MenuSource) => {
    const menu = createSuggestionMenu(source, coordinator);
    menus.push(menu);
    plugins.push(menu.plugin);
    return menu;
  };

  // First, so that ":D" and Enter sends a smile and doesn't stop at the menu.
  if (surface === 'prompt' && replacesEmoticons) plugins.push(emoticonPlugin());
  if (mention) add(mentionSource(mention));
  if (surface === 'prompt' && emoji) {
    const menu = add(emojiSource(emoji));
    plugins.push(emojiShortcodePlugin(emoji, menu));
  }
  if (skill) add(skillSource(skill));
  return { coordinator, menus, plugins };
}
