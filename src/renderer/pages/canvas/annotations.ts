import { type DesignSelection, MOST_ANNOTATIONS } from '../../../foundation/frames/canvasFrame.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { Client } from '../../client/client.ts';
import type { PageComment, PageComments } from '../../client/library/pageComments.ts';

/** A comment for the Bot. */
export interface Annotation {
  id: string;
  selection: DesignSelection;
  note: string;
}

/** A comment that isn't finished. It stays until it is saved or cancelled, whatever becomes of the page meanwhile. */
export interface UnfinishedNote {
  selection: DesignSelection;
  note: string;
  /** The comment that is being changed. Null for a new one. */
  annotationId: string | null;
}

export interface AnnotationsView {
  annotations: readonly Annotation[];
  /** Why the last comments have left the view: they are gone for good, or another canvas is shown. */
  departure: 'deleted' | 'parked';
}

export interface CanvasAnnotations {
  view: CellView<AnnotationsView>;
  /** Chooses the canvas whose comments are in the view. The comments on others are kept. */
  setScope(scope: string): void;
  /** Null, and nothing changes, once the canvas has as many comments as it can hold. */
  add(selection: DesignSelection, note: string): Annotation | null;
  setNote(id: string, note: string): void;
  remove(id: string): void;
  clear(departure?: AnnotationsView['departure']): void;
  /** Puts back comments that had been taken away to be sent. */
  restore(scope: string, annotations: readonly Annotation[]): void;
  /** By canvas. */
  unfinished: CellView<ReadonlyMap<string, UnfinishedNote>>;
  setUnfinished(scope: string, note: UnfinishedNote | null): void;
  saveUnfinished(): void;
  focus(id: string): void;
  onFocus(fn: (id: string) => void): Stop;
  /** The canvas whose user should be told how to comment. */
  hintCanvasId: CellView<string | null>;
  setHintOwed(key: string, canvasId: string, isOwed: boolean): void;
}

const normalized = (note: string) => note.replace(/\r\n?/g, '\n').trim();
const nothing: AnnotationsView = { annotations: [], departure: 'deleted' };

type KeptComments = Pick<PageComments, 'snapshots' | 'change'>;

function keepInMemory(): KeptComments {
  const comments = createCell<readonly PageComment[]>([]);
  return { snapshots: comments, change: comments.update };
}

/** Saved comments outlast the window, in `kept`. */
export function createCanvasAnnotations(kept: KeptComments = keepInMemory()): CanvasAnnotations {
  const view = createCell(nothing, { name: 'canvasAnnotations' });
  const unfinished = createCell<ReadonlyMap<string, UnfinishedNote>>(new Map());
  const hintCanvasId = createCell<string | null>(null);
  const hints = new Map<string, string>();
  const focused = createListeners<[id: string]>();
  let current: string | null = null;

  const of = (scope: string | null) =>
    kept.snapshots
      .get()
      .flatMap(({ canvasId, ...annotation }): Annotation[] => (canvasId === scope ? [annotation] : []));
  const publish = (departure: AnnotationsView['departure']) => {
    const annotations = of(current);
    view.set(annotations.length === 0 && departure === 'deleted' ? nothing : { annotations, departure });
  };
  // The comments come from the disk, or another window has changed them.
  kept.snapshots.subscribe(() => publish(view.get().departure));

  return {
    view,
    setScope(scope) {
      if (scope === current) return;
      current = scope;
      publish('parked');
    },
    add(selection, note) {
      const canvasId = current;
      if (canvasId === null || of(canvasId).length >= MOST_ANNOTATIONS) return null;
      const annotation = { id: crypto.randomUUID(), selection, note: normalized(note) };
      kept.change((comments) => [...withoutThese([annotation.id], comments), { canvasId, ...annotation }]);
      publish('deleted');
      return annotation;
    },
    setNote(id, written) {
      const note = normalized(written);
      kept.change((comments) =>
        comments.map((comment) => (comment.id === id ? { ...comment, note } : comment)),
      );
      publish(view.get().departure);
    },
    remove(id) {
      kept.change((comments) => withoutThese([id], comments));
      publish('deleted');
    },
    clear(departure = 'deleted') {
      const ids = of(current).map(({ id }) => id);
      if (ids.length === 0) return;
      kept.change((comments) => withoutThese(ids, comments));
      publish(departure);
    },
    restore(canvasId, annotations) {
      if (annotations.length === 0) return;
      kept.change((comments) => {
        const known = new Set(comments.map(({ id }) => id));
        const lost = annotations.filter(({ id }) => !known.has(id));
        return [...lost.map((annotation) => ({ canvasId, ...annotation })), ...comments];
      });
      publish('deleted');
    },
    unfinished,
    setUnfinished(scope, note) {
      const others = [...unfinished.get()].filter(([key]) => key !== scope);
      unfinished.set(new Map(note ? [...others, [scope, note]] : others));
    },
    saveUnfinished() {
      for (const [canvasId, { selection, note: written, annotationId }] of unfinished.get()) {
        const note = normalized(written);
        if (note === '') continue;
        const comment = { canvasId, id: annotationId ?? crypto.randomUUID(), selection, note };
        kept.change((comments) =>
          comments.some(({ id }) => id === comment.id)
            ? comments.map((one) => (one.id === comment.id ? comment : one))
            : [...comments, comment],
        );
      }
      unfinished.set(new Map());
      publish(view.get().departure);
    },
    focus: focused.tell,
    onFocus: focused.add,
    hintCanvasId,
    setHintOwed(key, canvasId, isOwed) {
      if (!isOwed || hints.get(key) !== canvasId) hints.delete(key);
      if (isOwed) hints.set(key, canvasId);
      hintCanvasId.set([...hints.values()].at(-1) ?? null);
    },
  };
}

const withoutThese = (ids: readonly string[], comments: readonly PageComment[]) =>
  comments.filter(({ id }) => !ids.includes(id));

const stores = new WeakMap<AbortSignal, CanvasAnnotations>();

/** An unfinished comment lives as long as the account in this window, and is saved when the window ends before that. */
export function canvasAnnotationsOf(
  client: Pick<Client, 'accountScope' | 'pageComments'>,
): CanvasAnnotations {
  const account = client.accountScope();
  const known = stores.get(account);
  if (known) return known;
  const store = createCanvasAnnotations(client.pageComments);
  stores.set(account, store);
  account.addEventListener('abort', client.pageComments.onCommit(store.saveUnfinished));
  return store;
}
