import type { Mark, MarkedImage } from '../../../client/answers/imageMarks.ts';
import { type Cell, createCell } from '../../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../../foundation/resources/deriveCell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';

/** Names one of the images that the app shows. `scope` is the Bot that it comes from. */
export interface ImageTarget {
  scope: string;
  source: string;
}

interface MarkupView {
  /** The image that is shown to be marked; while `armed`, presses on it leave marks. */
  open: { target: ImageTarget; armed: boolean } | null;
  /** Whether an image is being sent. No marks can be changed meanwhile. */
  isSending: boolean;
}

export interface MarkupSnapshot extends MarkupView {
  /** Those with marks. The one that was marked last comes last. */
  images: readonly MarkedImage[];
}

/** Where the marks are kept, which outlive the viewer, the chat and the window. */
export type KeptMarks = Pick<Cell<readonly MarkedImage[]>, 'get' | 'set' | 'subscribe'>;

export type ImageMarkupStore = ReturnType<typeof createImageMarkupStore>;

/** Null unless this is the image that can be marked. */
export const openMarkupOf = ({ open }: MarkupSnapshot, { scope, source }: ImageTarget) =>
  open?.target.scope === scope && open.target.source === source ? open : null;

export const marksOn = ({ images }: MarkupSnapshot, source: string): readonly Mark[] =>
  images.find((image) => image.source === source)?.marks ?? [];

/** The image that the next prompt takes along. The others wait for their turn. */
export const imageToSend = ({ images }: MarkupSnapshot): MarkedImage | undefined => images.at(-1);

/** The marks on one Bot's images. Their viewer and the Bot's composer share it. */
export function createImageMarkupStore(kept: KeptMarks = createCell<readonly MarkedImage[]>([])) {
  const view = createCell<MarkupView>({ open: null, isSending: false });
  const read = (): MarkupSnapshot => ({ ...view.get(), images: kept.get() });
  const { snapshots } = deriveCell([view, kept], read, { name: 'image-markup' });
  const show = (change: Partial<MarkupView>) => view.update((now) => ({ ...now, ...change }));
  const withArmed = (armed: boolean) => {
    const { open } = view.get();
    return { open: open && { ...open, armed } };
  };
  const put = (source: string, marks: readonly Mark[]) => {
    const others = kept.get().filter((image) => image.source !== source);
    kept.set(marks.length > 0 ? [...others, { source, marks: [...marks] }] : others);
  };
  const edit = (change: (marks: readonly Mark[]) => readonly Mark[]) => {
    const { open, isSending } = view.get();
    if (!open || isSending) return;
    const { source } = open.target;
    put(source, change(marksOn(read(), source)));
  };

  return {
    snapshots,
    read,
    /** For the viewer of an image, which calls the returned function when it closes. */
    enter(target: ImageTarget): Stop {
      show({ open: { target, armed: true } });
      edit((marks) => marks);
      return () => {
        if (view.get().open?.target === target) show({ open: null });
      };
    },
    toggleArmed: () => show(withArmed(!view.get().open?.armed)),
    add: (mark: Mark) => edit((marks) => [...marks, mark]),
    setComment: (index: number, comment: string) =>
      edit((marks) =>
        marks.map((mark, at) => (at === index && mark.kind !== 'stroke' ? { ...mark, comment } : mark)),
      ),
    undo: () => edit((marks) => marks.slice(0, -1)),
    /** Drops the marks of the image that would be sent. */
    exit() {
      const image = imageToSend(read());
      if (!image || view.get().isSending) return;
      put(image.source, []);
      show(withArmed(false));
    },
    beginSend: () => show({ isSending: true }),
    failSend: () => show({ isSending: false }),
    finishSend({ source, marks: sent }: MarkedImage) {
      const left = marksOn(read(), source).filter((mark) => !sent.some((one) => structuralEquals(one, mark)));
      put(source, left);
      show({ ...withArmed(false), isSending: false });
    },
  };
}
