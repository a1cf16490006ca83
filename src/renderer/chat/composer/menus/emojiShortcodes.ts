import { closeHistory } from '@tiptap/pm/history';
import { type EditorState, Plugin, PluginKey, type Transaction } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { captureError } from '../../../platform/errorReports.ts';
import { texts } from '../../../platform/messages/activeCatalog.ts';
import type { EmojiCatalog, EmojiEntry } from '../../entry-views/emoji-picker/emojiCatalog.ts';
import { emojiCatalogFor } from '../../entry-views/emoji-picker/emojiData.ts';
import { isInCode } from '../editor/emoticons.ts';
import type { EmojiOptions } from './menuOptions.ts';
import type { SuggestionMenu } from './suggestionMenu.ts';
import { SHORTCODE_LEAD } from './triggerQuery.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

// A typed ":smile:" becomes its emoji. The first one has to wait for the emoji data: until then completed
// shortcodes are tracked through the edits, and Enter and Tab are queued, so that the prompt doesn't go out
// with the shortcode in it.

interface TrackedShortcode {
  from: number;
  to: number;
  /** It stands right behind the one before, and is an emoji only if that one is. */
  hasPredecessor: boolean;
}

interface ShortcodeState {
  tracked: readonly TrackedShortcode[];
  terminals: readonly KeyboardEvent[];
}

const nothing: ShortcodeState = { tracked: [], terminals: [] };
const shortcodeKey = new PluginKey<ShortcodeState>('emojiShortcodes');
const stateOf = (state: EditorState) => shortcodeKey.getState(state) ?? nothing;

const SHORTCODE = String.raw`:[\w+\-]{1,50}:$`;
const afterLead = new RegExp(SHORTCODE_LEAD + SHORTCODE, 'u');
const anywhere = new RegExp(SHORTCODE);

function mapShortcodeState(state: ShortcodeState, tr: Transaction): ShortcodeState {
  if (!tr.docChanged) return tr.selectionSet ? nothing : state;
  const tracked: TrackedShortcode[] = [];
  for (const { from, to, hasPredecessor } of state.tracked) {
    const mapped = { from: tr.mapping.map(from, 1), to: tr.mapping.map(to, -1), hasPredecessor };
    const isJoined = !hasPredecessor || tracked.at(-1)?.to === mapped.from;
    if (mapped.from < mapped.to && isJoined) tracked.push(mapped);
  }
  return { tracked, terminals: [] };
}

/** Gives the ids of the emoji that it wrote. */
function replaceShortcodes(tr: Transaction, { tracked }: ShortcodeState, catalog: EmojiCatalog): string[] {
  const ids: string[] = [];
  let wasLastReplaced = false;
  for (const shortcode of tracked) {
    const [from, to] = [tr.mapping.map(shortcode.from), tr.mapping.map(shortcode.to)];
    const name = /^:(.+):$/.exec(tr.doc.textBetween(from, to))?.[1]?.toLowerCase() ?? '';
    const mayBeEmoji: boolean = wasLastReplaced || !shortcode.hasPredecessor;
    const entry: EmojiEntry | undefined = mayBeEmoji ? catalog.byName.get(name) : undefined;
    wasLastReplaced = entry !== undefined;
    if (!entry) continue;
    tr.replaceWith(from, to, tr.doc.type.schema.text(entry.native));
    ids.push(entry.id);
  }
  return ids;
}

/** The shortcode that ends at the caret, if one does. */
function completedShortcode(state: EditorState): TrackedShortcode | null {
  const { $from, from: to } = state.selection;
  const before = $from.nodeBefore?.text?.slice(-60) ?? '';
  const written = anywhere.exec(before)?.[0];
  if (!written || isInCode(state, to)) return null;
  const from = to - written.length;
  const hasPredecessor = stateOf(state).tracked.at(-1)?.to === from;
  return hasPredecessor || afterLead.test(before) ? { from, to, hasPredecessor } : null;
}

export function emojiShortcodePlugin(options: EmojiOptions, menu: SuggestionMenu): Plugin {
  const catalog = () => emojiCatalogFor(texts.get().locale);
  let hasLoadFailed = false;

  const settle = (view: EditorView) => {
    const state = stateOf(view.state);
    const loaded = catalog().peek();
    if (view.isDestroyed || state === nothing) return;
    const tr = view.state.tr.setMeta(shortcodeKey, nothing);
    const ids = loaded ? replaceShortcodes(tr, state, loaded) : [];
    view.dispatch(ids.length > 0 ? closeHistory(tr).scrollIntoView() : tr);
    ids.forEach(options.onChosen);
    for (const event of state.terminals) view.someProp('handleKeyDown', (handle) => handle(view, event));
  };
  const remember = (view: EditorView, change: Partial<ShortcodeState>) => {
    view.dispatch(view.state.tr.setMeta(shortcodeKey, { ...stateOf(view.state), ...change }));
    if (catalog().peek()) return settle(view);
    void catalog()
      .preload()
      .catch((error: unknown) => {
        hasLoadFailed = true;
        captureError(error, { area: 'emoji-data', level: 'warning' });
      })
      // A frame later, when the menu has its rows for the queued key to choose from.
      .then(() => requestAnimationFrame(() => settle(view)));
  };

  const queueShortcodeTerminal = (view: EditorView, event: KeyboardEvent) => {
    const { tracked, terminals } = stateOf(view.state);
    const isWaiting = tracked.length > 0 || terminals.length > 0 || menu.isAwaitingRows();
    if (isComposingKey(event) || hasLoadFailed || !isWaiting) return false;
    if (event.key !== 'Enter' && event.key !== 'Tab') return false;
    remember(view, { terminals: [...terminals, event] });
    return true;
  };

  return new Plugin<ShortcodeState>({
    key: shortcodeKey,
    state: {
      init: () => nothing,
      apply: (tr, state): ShortcodeState => tr.getMeta(shortcodeKey) ?? mapShortcodeState(state, tr),
    },
    props: {
      handleKeyDown: queueShortcodeTerminal,
      handleTextInput(view, _from, _to, typed, insert) {
        if (typed !== ':' || view.composing) return false;
        view.dispatch(insert());
        const shortcode = completedShortcode(view.state);
        if (shortcode) remember(view, { tracked: [...stateOf(view.state).tracked, shortcode] });
        return true;
      },
    },
  });
}
