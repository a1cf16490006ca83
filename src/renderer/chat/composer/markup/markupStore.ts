import type { Mark, MarkedImage } from '../../../client/answers/imageMarks.ts';
import { type Cell, createCell } from '../../../../foundation/resources/cell.ts';
import { deriveCell } from '../../../../foundation/resources/deriveCell.ts';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { Stop } from '../../../../foundation/ports/listeners.ts';

/** Names one of the images that the app shows. `scope` is the Bot from which it is. */
export interface ImageTarget {
  scope: string;
  source: string;
}

interface MarkupView {
  /** The image that is open to be marked. */
  target: ImageTarget | null;
  armed: boolean;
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

export const isMarkupTarget = ({ target }: MarkupSnapshot, { scope, source }: ImageTarget): boolean =>
  target?.scope === scope && target.source === source;

export const marksOn = ({ images }: MarkupSnapshot, source: string): readonly Mark[] =>
  images.find((image) => image.source === source)?.marks ?? [];

/** The image that the next prompt takes along. The others wait for their turn. */
export const imageToSend = ({ images }: MarkupSnapshot): MarkedImage | undefined => images.at(-1);

/** The marks on one Bot's images. Their viewer and the Bot's composer share it. */
export function createImageMarkupStore(kept: KeptMarks = createCell<readonly MarkedImage[]>([])) {
  const view = createCell<MarkupView>({ target: null, armed: false, isSending: false });
  const read = (): MarkupSnapshot => ({ ...view.get(), images: kept.get() });
  const { snapshots } = deriveCell([view, kept], read, { name: 'image-markup' });
  const show = (change: Partial<MarkupView>) => view.update((now) => ({ ...now, ...change }));
  const put = (source: string, marks: readonly Mark[]) => {
    const others = kept.get().filter((image) => image.source !== source);
    kept.set(marks.length > 0 ? [...others, { source, marks: [...marks] }] : others);
  };
  const edit = (change: (marks: readonly Mark[]) => readonly Mark[]) => {
    const { target, isSending } = view.get();
    if (target && !isSending) put(target.source, change(marksOn(read(), target.source)));
  };

  return {
    snapshots,
    read,
    /** For the viewer of an image, until it closes. */
    enter(target: ImageTarget): Stop {
      show({ target, armed: true });
      edit((marks) => marks);
      return () => {
        if (view.get().target === target) show({ target: null, armed: false });
      };
    },
    toggleArmed: () => view.update((now) => ({ ...now, armed: !now.armed && now.target !== null })),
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
      show({ armed: false });
    },
    beginSend: () => show({ isSending: true }),
    failSend: () => show({ isSending: false }),
    finishSend({ source, marks: sent }: MarkedImage) {
      const left = marksOn(read(), source).filter((mark) => !sent.some((one) => structuralEquals(one, mark)));
      put(source, left);
      show({ armed: false, isSending: false });
    },
  };
}
