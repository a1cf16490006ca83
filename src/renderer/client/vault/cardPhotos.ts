import type { CardImageVerdict, CardPhoto, CardPhotoRead } from '../../../contracts/host/cardPhotos.ts';
import { type CellView, createCell } from '../../../foundation/resources/cell.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';

/** Keeps no image that was read: it belongs to the form that asked. */
export interface CardPhotos {
  /** The signal, and a change of account, also end the read in the host. */
  readCardPhoto(request: { photos: CardPhoto[] }, options: { signal: AbortSignal }): Promise<CardPhotoRead>;
  /** Whether this computer can tell by itself that an image shows a card. */
  canScreen: boolean;
  screenCardImage(photo: CardPhoto): Promise<CardImageVerdict['outcome']>;

  /** Staged attachments that show a payment card, by their path. */
  flaggedCardPhotos: CellView<ReadonlyMap<string, File>>;
  flagCardPhoto(path: string, file: File): void;
  unflagCardPhotos(paths: readonly string[]): void;
  /** Photos that wait for the vault's card dialog, which any view may open. */
  cardPhotoHandoff: CellView<readonly File[] | null>;
  handOffCardPhotos(files: readonly File[]): void;
  clearCardPhotoHandoff(): void;
}

export function createCardPhotos({
  desktop,
  session,
}: Pick<ModuleDeps, 'desktop' | 'session'>): CardPhotos & { reset(): void } {
  const flagged = createCell<ReadonlyMap<string, File>>(new Map(), { name: 'flagged-card-photos' });
  const handoff = createCell<readonly File[] | null>(null, { name: 'card-photo-handoff' });
  return {
    async readCardPhoto({ photos }, options) {
      const signal = AbortSignal.any([options.signal, session.accountScope()]);
      signal.throwIfAborted();
      const readId = crypto.randomUUID();
      const cancellation = onAbort(signal, () =>
        reportOutcome('card-photo-cancel', desktop.cancelOrvoBotCardPhotoRead({ readId })),
      );
      try {
        return await desktop.readOrvoBotCardPhoto({ readId, photos }, { signal });
      } finally {
        cancellation.dispose();
      }
    },
    canScreen: desktop.initialEnvironment.platform === 'mac',
    screenCardImage: async ({ image, mimeType }) =>
      // The bytes are zeroed once they were looked at.
      (await desktop.screenOrvoBotCardImage({ image: image.slice(), mimeType })).outcome,

    flaggedCardPhotos: flagged,
    flagCardPhoto: (path, file) => flagged.set(new Map(flagged.get()).set(path, file)),
    unflagCardPhotos(paths) {
      if (!paths.some((path) => flagged.get().has(path))) return;
      flagged.set(new Map([...flagged.get()].filter(([path]) => !paths.includes(path))));
    },
    cardPhotoHandoff: handoff,
    handOffCardPhotos: (files) => handoff.set(files),
    clearCardPhotoHandoff: () => handoff.set(null),
    reset() {
      flagged.set(new Map());
      handoff.set(null);
    },
  };
}
