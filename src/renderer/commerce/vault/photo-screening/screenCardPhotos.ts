import { CARD_PHOTO_TYPES, type CardPhoto } from '../../../../contracts/host/cardPhotos.ts';
import { errorLogTag } from '../../../../foundation/errors/errorText.ts';
import { createDeadlinePolicy } from '../../../../foundation/timing/deadline.ts';
import { isOneOf } from '../../../../foundation/validate/records.ts';
import type { Client } from '../../../client/client.ts';
import { captureError } from '../../../platform/errorReports.ts';

const SCREEN_MS = 5_000;

export const VAULT_GATE = 'orvo_bot_vault';
export const CARD_PHOTOS_GATE = 'orvo_bot_vault_card_photos';

type ScreenClient = Pick<Client, 'clock'> & {
  cardPhotos: Pick<Client['cardPhotos'], 'canScreen' | 'screenCardImage'>;
  experiments: Pick<Client['experiments'], 'isGateOn' | 'logGateExposure'>;
};

/**
 * Finds the attached files that show a payment card. Attaching never fails because of it: an unchecked file counts as
 * no card.
 */
export function createCardPhotoScreen({ cardPhotos, experiments, clock }: ScreenClient) {
  const deadline = createDeadlinePolicy({
    name: 'composer-card-image-screen',
    timeoutMs: SCREEN_MS,
    clock,
  });
  const isGateOn = (gate: string) => {
    experiments.logGateExposure(gate);
    return experiments.isGateOn(gate);
  };

  async function showsCard(file: File): Promise<boolean> {
    try {
      const photo = { image: await file.bytes(), mimeType: file.type };
      return (await deadline.run(() => cardPhotos.screenCardImage(photo))) === 'card';
    } catch (error) {
      // A failure's message may say what was on the image.
      captureError(errorLogTag(error), { area: 'composer-card-photos', level: 'warning' });
      return false;
    }
  }
  return async (files: readonly File[]): Promise<ReadonlySet<File>> => {
    const images = files.filter(({ type }) => isOneOf(CARD_PHOTO_TYPES, type));
    if (!cardPhotos.canScreen || images.length === 0) return new Set();
    if (!isGateOn(VAULT_GATE) || !isGateOn(CARD_PHOTOS_GATE)) return new Set();
    const verdicts = await Promise.all(images.map(showsCard));
    return new Set(images.filter((_, place) => verdicts[place]));
  };
}

/** Has the system load its text recognition, which takes seconds, before the first real photo. */
export async function warmCardPhotoScreen({ cardPhotos }: Pick<ScreenClient, 'cardPhotos'>): Promise<void> {
  const image = await warmUpImage();
  if (image) await cardPhotos.screenCardImage(image);
}

async function warmUpImage(): Promise<CardPhoto | null> {
  const sheet = new OffscreenCanvas(320, 80);
  const context = sheet.getContext('2d');
  if (!context) return null;
  context.fillStyle = 'white';
  context.fillRect(0, 0, sheet.width, sheet.height);
  context.fillStyle = 'black';
  context.font = '40px system-ui';
  context.fillText('Tamb', 16, 56);
  const blob = await sheet.convertToBlob({ type: 'image/png' });
  return { image: await blob.bytes(), mimeType: 'image/png' };
}
