import { type DesignSelection, MOST_ANNOTATIONS } from '../../../foundation/frames/canvasFrame.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { createListeners, type Stop } from '../../../foundation/ports/listeners.ts';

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
  /** Why those that were in the view before are gone: for good, or because another canvas is shown. */
  departure: 'deleted' | 'parked';
}

export interface CanvasAnnotations {
  view: CellView<AnnotationsView>;
  /** The canvas of which the view tells. The comments on others are kept. */
  setScope(scope: string): void;
  /** Null, and nothing changes, once the canvas has as many comments as it can hold. */
  add(selection: DesignSelection, note: string): Annotation | null;
  setNote(id: string, note: string): void;
  remove(id: string): void;
  clear(departure?: AnnotationsView['departure']): void;
  /** Puts back what had been taken away to be sent. */
  restore(scope: string, annotations: readonly Annotation[]): void;
  /** By canvas. */
  unfinished: CellView<ReadonlyMap<string, UnfinishedNote>>;
  setUnfinished(scope: string, note: UnfinishedNote | null): void;
  focus(id: string): void;
  onFocus(fn: (id: string) => void): Stop;
  /** The canvas whose user should be told how to comment. */
  hintCanvasId: CellView<string | null>;
  setHintOwed(key: string, canvasId: string, isOwed: boolean): void;
}

const normalized = (note: string) => note.replace(/\r\n?/g, '\n').trim();
const nothing: AnnotationsView = { annotations: [], departure: 'deleted' };

export function createCanvasAnnotations(): CanvasAnnotations {
  const view = createCell(nothing, { name: 'canvasAnnotations' });
  const unfinished = createCell<ReadonlyMap<string, UnfinishedNote>>(new Map());
  const hintCanvasId = createCell<string | null>(null);
  const hints = new Map<string, string>();
  const focused = createListeners<[id: string]>();
  let entries: readonly { scope: string; annotation: Annotation }[] = [];
  let current: string | null = null;
  let lastNumber = 0;

  const of = (scope: string | null) =>
    entries.filter((entry) => entry.scope === scope).map(({ annotation }) => annotation);
  const publish = (departure: AnnotationsView['departure']) => {
    const annotations = of(current);
    view.set(annotations.length === 0 && departure === 'deleted' ? nothing : { annotations, departure });
  };

  return {
    view,
    setScope(scope) {
      if (scope === current) return;
      current = scope;
      publish('parked');
    },
    add(selection, note) {
      if (current === null || of(current).length >= MOST_ANNOTATIONS) return null;
      const annotation = { id: `note-${++lastNumber}`, selection, note: normalized(note) };
      entries = [...entries, { scope: current, annotation }];
      publish('deleted');
      return annotation;
    },
    setNote(id, written) {
      const note = normalized(written);
      entries = entries.map((entry) =>
        entry.annotation.id === id && entry.annotation.note !== note
          ? { ...entry, annotation: { ...entry.annotation, note } }
          : entry,
      );
      publish(view.get().departure);
    },
    remove(id) {
      const kept = entries.filter(({ annotation }) => annotation.id !== id);
      if (kept.length === entries.length) return;
      entries = kept;
      publish('deleted');
    },
    clear(departure = 'deleted') {
      if (of(current).length === 0) return;
      entries = entries.filter(({ scope }) => scope !== current);
      publish(departure);
    },
    restore(scope, annotations) {
      const known = new Set(entries.map(({ annotation }) => annotation.id));
      const lost = annotations.filter(({ id }) => !known.has(id));
      if (lost.length === 0) return;
      entries = [...lost.map((annotation) => ({ scope, annotation })), ...entries];
      publish('deleted');
    },
    unfinished,
    setUnfinished(scope, note) {
      const others = [...unfinished.get()].filter(([key]) => key !== scope);
      unfinished.set(new Map(note ? [...others, [scope, note]] : others));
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

const stores = new WeakMap<AbortSignal, CanvasAnnotations>();

/** They live as long as the account in this window. */
export function canvasAnnotationsOf(client: { accountScope(): AbortSignal }): CanvasAnnotations {
  const account = client.accountScope();
  const store = stores.get(account) ?? createCanvasAnnotations();
  stores.set(account, store);
  return store;
}
