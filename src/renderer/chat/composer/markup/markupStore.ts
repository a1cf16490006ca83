import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type { Mark } from './marks.ts';

/** Names one of the images that the app shows. */
export interface ImageTarget {
  scope: string;
  source: string;
}

export interface MarkupSnapshot {
  target: ImageTarget | null;
  armed: boolean;
  /** Whether the marks are being sent. They can't be changed meanwhile. */
  isSending: boolean;
  marks: readonly Mark[];
}

export type ImageMarkupStore = ReturnType<typeof createImageMarkupStore>;

const idle: MarkupSnapshot = { target: null, armed: false, isSending: false, marks: [] };

export const isMarkupTarget = ({ target }: MarkupSnapshot, { scope, source }: ImageTarget): boolean =>
  target?.scope === scope && target.source === source;

/** The marks on the one image that is being edited. The image's viewer and the composer share it. */
export function createImageMarkupStore() {
  const cell = createCell(idle, { name: 'image-markup' });
  const snapshots: CellView<MarkupSnapshot> = cell;
  const edit = (change: (now: MarkupSnapshot) => Partial<MarkupSnapshot>) =>
    cell.update((now) => (now.isSending ? now : { ...now, ...change(now) }));

  return {
    snapshots,
    read: cell.get,
    /** Marks belong to their image, so another one starts without. */
    enter: (target: ImageTarget) => edit((now) => (isMarkupTarget(now, target) ? {} : { ...idle, target })),
    toggleArmed: () => edit(({ armed, target }) => ({ armed: !armed && target !== null })),
    add: (mark: Mark) => edit(({ marks }) => ({ marks: [...marks, mark] })),
    setComment: (index: number, comment: string) =>
      edit(({ marks }) => ({
        marks: marks.map((mark, at) =>
          at === index && mark.kind !== 'stroke' ? { ...mark, comment } : mark,
        ),
      })),
    undo: () => edit(({ marks }) => ({ marks: marks.slice(0, -1) })),
    exit: () => edit(() => idle),
    beginSend: () => edit(() => ({ isSending: true })),
    failSend: () => cell.update((now) => ({ ...now, isSending: false })),
    finishSend: (sent: readonly Mark[]) =>
      cell.update((now) => ({
        ...now,
        armed: false,
        isSending: false,
        marks: now.marks.filter((mark) => !sent.includes(mark)),
      })),
  };
}
