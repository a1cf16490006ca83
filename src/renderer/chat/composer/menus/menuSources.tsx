import { closeHistory } from '@tiptap/pm/history';
import type { EditorView } from '@tiptap/pm/view';
import { texts, translate } from '../../../platform/messages/activeCatalog.ts';
import type { EmojiCatalog } from '../../entry-views/emoji-picker/emojiCatalog.ts';
import { emojiCatalogFor } from '../../entry-views/emoji-picker/emojiData.ts';
import { emojiEntriesOf } from './emojiEntries.ts';
import { type MentionEntry, mentionMenuEntriesOf, rankMentionEntries } from './mentionEntries.ts';
import type { EmojiOptions, MentionOptions, SkillOptions } from './menuOptions.ts';
import { text } from './messages.ts';
import { MentionRowIcon, SkillMenuRowIcon } from './rowIcons.tsx';
import { skillMenuEntriesOf } from './skillEntries.ts';
import type { MenuRow, MenuSource } from './suggestionMenu.ts';
import { toolEntriesOf } from './toolEntries.ts';
import { matchShortcodeQuery, matchTriggerQuery, type TriggerMatch } from './triggerQuery.ts';

/** The chip takes the place of the query, and one space follows it. Undo brings the query back. */
function insertReference(
  { state, dispatch }: EditorView,
  { from, to }: TriggerMatch['range'],
  { kind, ...attrs }: MentionEntry['insert'],
): void {
  const node = state.schema.node(kind === 'mention' ? 'mention' : 'workflowReference', attrs);
  const end = state.doc.resolve(to).nodeAfter?.text?.startsWith(' ') ? to + 1 : to;
  dispatch(closeHistory(state.tr.replaceWith(from, end, [node, state.schema.text(' ')])).scrollIntoView());
}

function categoryOf({ category, seat, isGroup, icon }: MentionEntry): MenuRow['category'] {
  if (seat || icon.kind === 'everyone') return { text: translate(text.inThisChat), tone: 'accent' };
  const names = {
    assistants: isGroup ? text.group : text.bot,
    automations: text.automation,
    tools: text.tool,
  };
  return { text: translate(names[category]), tone: 'tertiary' };
}

export const mentionSource = (options: MentionOptions): MenuSource => ({
  name: 'mention',
  trigger: '@',
  match: ($caret) => matchTriggerQuery('@', $caret),
  label: () => translate(text.mentions),
  emptyTitle: () => translate(text.noMentions),
  rowsFor: (query) => mentionRows(options, query),
  notes: () => toolEntriesOf(options.getMcpSection(), texts.get()).states.map(({ label }) => label),
  moreRows: (query) => [options.loadRoutines?.() ?? null, options.loadTools?.(query) ?? null],
});

const mentionRows = (options: MentionOptions, query: string): MenuRow[] =>
  rankMentionEntries(mentionMenuEntriesOf(options, texts.get()), query, options.getRecents()).map(
    (entry) => ({
      key: entry.key,
      label: entry.label,
      subtitle: entry.subtitle,
      category: categoryOf(entry),
      renderIcon: () => <MentionRowIcon entry={entry} />,
      choose(view, range) {
        insertReference(view, range, entry.insert);
        options.onChosen({ kind: entry.category, id: entry.id });
      },
    }),
  );

export const skillSource = (options: SkillOptions): MenuSource => ({
  name: 'skill',
  trigger: '/',
  match: ($caret) => matchTriggerQuery('/', $caret),
  label: () => translate(text.skills),
  emptyTitle: () => translate(text.noSkills),
  rowsFor: (query) =>
    options.loadSkills?.()?.then(() => skillRows(options, query)) ?? skillRows(options, query),
});

const skillRows = (options: SkillOptions, query: string): MenuRow[] =>
  skillMenuEntriesOf(options, query, texts.get().locale).map((entry) => ({
    key: entry.id,
    label: entry.label,
    subtitle: entry.subtitle,
    category: { text: translate(text[entry.tag]), tone: 'tertiary' },
    renderIcon: () => <SkillMenuRowIcon entry={entry} />,
    choose(view, range) {
      if (entry.kind === 'skill')
        return insertReference(view, range, {
          kind: 'skill',
          id: entry.id,
          label: entry.skill.name,
          ...entry.icon,
        });
      view.dispatch(view.state.tr.delete(range.from, range.to));
      entry.action.run();
    },
  }));

export const emojiSource = (options: EmojiOptions): MenuSource => ({
  name: 'emoji',
  trigger: ':',
  match: matchShortcodeQuery,
  label: () => translate(text.emoji),
  emptyTitle: () => translate(text.noEmoji),
  rowsFor(query) {
    const rowsOf = (catalog: EmojiCatalog) =>
      emojiEntriesOf(catalog, query, options.getRecentIds()).map(
        ({ id, native }): MenuRow => ({
          key: native,
          label: `:${id}:`,
          renderIcon: () => native,
          choose({ state, dispatch }, { from, to }) {
            dispatch(closeHistory(state.tr.insertText(native, from, to)).scrollIntoView());
            options.onChosen(id);
          },
        }),
      );
    const catalog = emojiCatalogFor(texts.get().locale);
    const loaded = catalog.peek();
    return loaded ? rowsOf(loaded) : catalog.preload().then(rowsOf);
  },
});
