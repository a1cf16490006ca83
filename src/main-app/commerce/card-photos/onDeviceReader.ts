import {
  areWithinCardPhotoLimits,
  type CardPhoto,
  type CardPhotoRead,
} from '../../../contracts/host/cardPhotos.ts';
import { reportDesktopEdgeFailureClass } from '../../../foundation/errors/edgeFailures.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { raceWithAbort } from '../../../foundation/timing/abort.ts';
import { readCardFromPhotoText } from './readCardFromText.ts';
import { isPhotoBlocks, type PhotoBlocks } from './recognisedText.ts';
import {
  type OnDeviceDeps,
  readOnDeviceGate,
  recognizeAndZero,
  type TextRecognition,
  zeroPhotos,
} from './textRecognition.ts';

const AREA = 'card-photo-scan';

export interface CardPhotoReader {
  readCardPhoto(request: { photos: CardPhoto[] }, signal: AbortSignal): Promise<CardPhotoRead>;
}

/** On a Mac with the gate on, photos never reach the backend, not even when they can't be read here. */
export function withOnDeviceCardPhotoReading<Vault extends CardPhotoReader>(
  vault: Vault,
  deps: OnDeviceDeps,
): Vault {
  const loadNative = lazy(deps.loadNative);
  const readCardPhoto: CardPhotoReader['readCardPhoto'] = async (request, signal) => {
    if (deps.platform !== 'darwin') return vault.readCardPhoto(request, signal);
    const { photos } = request;
    const isOnDevice = await raceWithAbort(AREA, signal, () => readOnDeviceGate(deps, AREA)).catch(
      (abort: unknown) => {
        zeroPhotos(photos);
        throw abort;
      },
    );
    if (!isOnDevice) return vault.readCardPhoto(request, signal);
    try {
      const load = loadNative();
      if (load.kind === 'loaded') return await readCardPhotoOnDevice({ native: load.native, photos, signal });
      reportDesktopEdgeFailureClass(AREA, 'read', 'native-unavailable');
      return { outcome: 'unavailable' };
    } finally {
      zeroPhotos(photos);
    }
  };
  return { ...vault, readCardPhoto };
}

async function readCardPhotoOnDevice(read: {
  native: TextRecognition;
  photos: readonly CardPhoto[];
  signal: AbortSignal;
}): Promise<CardPhotoRead> {
  const { native, photos, signal } = read;
  if (!areWithinCardPhotoLimits(photos)) return { outcome: 'invalid_photo' };
  const recognised: PhotoBlocks[] = [];
  for (const photo of photos) {
    signal.throwIfAborted();
    const blocks = await raceWithAbort(AREA, signal, () => recognizeAndZero(native, photo));
    if (blocks === null) return { outcome: 'invalid_photo' };
    if (!isPhotoBlocks(blocks)) {
      reportDesktopEdgeFailureClass(AREA, 'parse', 'unexpected-native-shape');
      return { outcome: 'unavailable' };
    }
    recognised.push(blocks);
  }
  signal.throwIfAborted();
  return readCardFromPhotoText(recognised);
}
