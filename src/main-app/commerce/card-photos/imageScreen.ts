import {
  areWithinCardPhotoLimits,
  type CardImageVerdict,
  type CardPhoto,
} from '../../../contracts/host/cardPhotos.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { reportWithoutMessage } from '../../main-edge/withoutMessages.ts';
import { cardExpiryOf } from './expiry.ts';
import { groupCardPhotoLines } from './lineClusters.ts';
import { hasStandardLength } from './numbers.ts';
import { isPhotoBlocks, type PhotoBlocks } from './recognisedText.ts';
import { type OnDeviceDeps, readOnDeviceGate, recognizeAndZero, zeroPhotos } from './textRecognition.ts';

const AREA = 'card-image-screen';
const NEUTRAL: CardImageVerdict = { outcome: 'unknown' };

export interface CardImageScreen {
  /** Never throws, and always zeroes the bytes. */
  screen(photo: CardPhoto): Promise<CardImageVerdict>;
}

/** Tells whether an image shows a payment card, without the image leaving this computer. */
export function createCardImageScreen(deps: OnDeviceDeps): CardImageScreen {
  const loadNative = lazy(deps.loadNative);
  const giveUp = (leg: string, failureClass: string) => {
    reportDesktopEdgeFailureClass(AREA, leg, failureClass);
    return NEUTRAL;
  };
  return {
    async screen(photo) {
      try {
        if (deps.platform !== 'darwin' || !areWithinCardPhotoLimits([photo])) return NEUTRAL;
        if (!(await readOnDeviceGate(deps, AREA))) return NEUTRAL;
        const load = loadNative();
        if (load.kind !== 'loaded') return giveUp('read', 'native-unavailable');
        const blocks = await recognizeAndZero(load.native, photo);
        if (blocks === null) return NEUTRAL;
        if (!isPhotoBlocks(blocks)) return giveUp('parse', 'unexpected-native-shape');
        return { outcome: showsCard(blocks) ? 'card' : 'not_card' };
      } catch (error) {
        reportWithoutMessage(AREA, 'read', error);
        return NEUTRAL;
      } finally {
        zeroPhotos([photo]);
      }
    },
  };
}

/** One in ten parcel numbers has a right check digit, so the number must be a known brand's or come with a date. */
function showsCard(blocks: PhotoBlocks): boolean {
  const photos = [blocks.flat()];
  const { number, differentCards, usedLines } = groupCardPhotoLines(photos, [blocks]);
  if (usedLines.size === 0) return false;
  return differentCards || hasStandardLength(number ?? '') || cardExpiryOf(photos, usedLines) !== undefined;
}
