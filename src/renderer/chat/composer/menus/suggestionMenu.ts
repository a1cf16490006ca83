import type { ResolvedPos } from '@tiptap/pm/model';
import { Plugin } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import type { ReactNode } from 'react';
import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import { createStaleGuard } from '../../../../foundation/tasks/staleGuard.ts';
import { captureError, reportOutcome } from '../../../platform/errorReports.ts';
import { createSuggestionDismissals } from './dismissals.ts';
import type { MenuName, PromptMenuCoordinator } from './menuCoordinator.ts';
import { menuKeyAction } from './menuKeys.ts';
import type { TriggerMatch } from './triggerQuery.ts';
import { isComposingKey } from '../../../platform/input/composingKey.ts';

export interface MenuRow {
  key: string;
  label: string;
  subtitle?: string | undefined;
  category?: { text: string; tone: 'accent' | 'tertiary' };
  renderIcon(): ReactNode;
  choose(view: EditorView, range: TriggerMatch['range']): void;
}

export interface MenuSource {
  name: MenuName;
  trigger: string;
  match($caret: ResolvedPos): TriggerMatch | null;
  rowsFor(query: string): readonly MenuRow[] | Promise<readonly MenuRow[]>;
  /** Each resolves when there may be more rows than `rowsFor` has given. They join the open menu. */
  moreRows?(query: string): readonly (Promise<unknown> | null)[];
  /** What may be missing among the rows, and why. */
  notes?(): readonly string[];
  label(): string;
  emptyTitle(): string;
}

export interface ShownMenu {
  rows: readonly MenuRow[];
  activeIndex: number;
  notes: readonly string[];
  /** Where the trigger character stands on the screen. */
  anchorRect(): DOMRectReadOnly;
  activate(index: number): void;
  select(row: MenuRow): void;
}

export interface SuggestionMenu {
  source: MenuSource;
  plugin: Plugin;
  /** Null while there is nothing to choose from. */
  shown: CellView<ShownMenu | null>;
  /** Treats the word at the caret as one that was just typed. */
  begin(view: EditorView): void;
  /** The user has typed a query, and its rows haven't come yet. */
  isAwaitingRows(): boolean;
}

/** Marks a transaction that the user didn't type, such as a restored draft. It opens no menu. */
export const PROGRAMMATIC = 'programmatic';

/**
 * A menu is active from when the caret stands in a trigger's query until it leaves it, a row is chosen or the
 * menu is dismissed. It shows while it is active, has rows, and the editor hasn't lost the focus since it began.
 */
export function createSuggestionMenu(source: MenuSource, coordinator: PromptMenuCoordinator): SuggestionMenu {
  const reports = coordinator[source.name];
  const shown = createCell<ShownMenu | null>(null);
  const searches = createStaleGuard();
  let dismissals = createSuggestionDismissals(source.trigger);
  let active: TriggerMatch | null = null;
  let isBlurred = false;
  let isAwaitingRows = false;

  const hide = (emptyTitle?: string) => {
    searches.invalidate();
    isAwaitingRows = false;
    shown.set(null);
    reports.onOpenChange(false, emptyTitle);
  };
  const exit = () => {
    if (!active) return;
    active = null;
    isBlurred = false;
    dismissals.handleExit();
    hide();
  };

  const showRows = (view: EditorView, { range, query }: TriggerMatch, rows: readonly MenuRow[]) => {
    isAwaitingRows = false;
    if (dismissals.trackResults(query, rows.length > 0)) return exit();
    if (rows.length === 0) return hide(source.emptyTitle());
    reports.onOpenChange(true);
    shown.set({
      rows,
      activeIndex: 0,
      notes: source.notes?.() ?? [],
      anchorRect() {
        const { left, top, bottom } = view.coordsAtPos(Math.min(range.from, view.state.doc.content.size));
        return new DOMRect(left, top, 0, bottom - top);
      },
      activate: (activeIndex) => shown.update((menu) => menu && { ...menu, activeIndex }),
      select: (row) => row.choose(view, range),
    });
  };

  /** Enter still chooses the row that it would have chosen before. */
  const joinRows = (view: EditorView, match: TriggerMatch) => {
    const rows = source.rowsFor(match.query);
    if (active !== match || isBlurred || rows instanceof Promise) return;
    const before = shown.get();
    const activeKey = before?.rows[before.activeIndex]?.key;
    showRows(view, match, rows);
    shown.get()?.activate(
      Math.max(
        0,
        rows.findIndex(({ key }) => key === activeKey),
      ),
    );
  };

  const search = (view: EditorView, match: TriggerMatch) => {
    const isStale = searches.supersede();
    const rows = source.rowsFor(match.query);
    if (!(rows instanceof Promise)) {
      showRows(view, match, rows);
      for (const more of source.moreRows?.(match.query) ?? []) {
        const joined = more?.then(() => joinRows(view, match));
        if (joined) reportOutcome('prompt-menu', joined);
      }
      return;
    }
    isAwaitingRows = true;
    coordinator.onReportExpected();
    void rows
      .catch((error: unknown) => {
        captureError(error, { area: 'prompt-menu', level: 'warning' });
        return [];
      })
      .then((found) => isStale() || showRows(view, match, found))
      .finally(coordinator.onReportSettled);
  };

  const follow = (view: EditorView, wasTyped: boolean) => {
    const { selection, doc } = view.state;
    const match = view.editable && selection.empty ? source.match(selection.$from) : null;
    if (match?.range.from !== active?.range.from) exit();
    // Only typing starts a menu: a caret that passes through old text must not lose its arrow keys to one.
    if (!match || (!active && !wasTyped) || !dismissals.allowAt(match.range.from)) return;
    if (isBlurred || match.text === active?.text) return;
    active = match;
    dismissals.trackActive(match.range.from, doc);
    search(view, match);
  };

  const plugin: Plugin<'typed' | 'given'> = new Plugin<'typed' | 'given'>({
    state: {
      init: () => 'given',
      apply: (tr, last) => (tr.docChanged ? (tr.getMeta(PROGRAMMATIC) ? 'given' : 'typed') : last),
    },
    // Made anew with each document that the editor is given.
    view() {
      dismissals = createSuggestionDismissals(source.trigger);
      return {
        update(view, before) {
          const hasTextChanged = view.state.doc !== before.doc;
          if (hasTextChanged) dismissals.trackDocument(view.state.doc);
          follow(view, hasTextChanged && plugin.getState(view.state) === 'typed');
        },
        destroy: exit,
      };
    },
    props: {
      handleKeyDown(_view, event) {
        const menu = shown.get();
        if (!active || isBlurred || isComposingKey(event) || event.shiftKey) return false;
        const action = menuKeyAction(event.key, menu ?? { activeIndex: 0 }, menu?.rows ?? []);
        if (action.kind === 'state') menu?.activate(action.activeIndex);
        else if (action.kind === 'select') menu?.select(action.row);
        else if (action.kind === 'dismiss') {
          dismissals.markEscapeDismissal();
          exit();
        }
        return action.kind !== 'noop' && menu !== null;
      },
      handleDOMEvents: {
        blur() {
          isBlurred = active !== null;
          hide();
        },
      },
    },
  });
  return { source, plugin, shown, begin: (view) => follow(view, true), isAwaitingRows: () => isAwaitingRows };
}
