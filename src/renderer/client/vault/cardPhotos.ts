import type { CardPhoto, CardPhotoRead } from '../../../contracts/host/cardPhotos.ts';
import { onAbort } from '../../../foundation/timing/abort.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { ModuleDeps } from '../clientModule.ts';

// LATER(vault): the screen of attached images, those that it flags, and their hand-off to the vault.
/** Keeps nothing: what is read belongs to the form that asked. */
export interface CardPhotos {
  /** The signal, and a change of account, also end the read in the host. */
  readCardPhoto(request: { photos: CardPhoto[] }, options: { signal: AbortSignal }): Promise<CardPhotoRead>;
}

export const createCardPhotos = ({
  desktop,
  session,
}: Pick<ModuleDeps, 'desktop' | 'session'>): CardPhotos => ({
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
});
