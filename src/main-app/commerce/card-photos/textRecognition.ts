import type { CardPhoto } from '../../../contracts/host/cardPhotos.ts';
import { reportWithoutMessage } from '../../main-edge/withoutMessages.ts';
import { loadMacModule, type NativeLoad } from '../../nativeModule.ts';

export interface TextRecognition {
  /** Has copied the bytes when it returns. Gives null for an image that it can't read. */
  recognize_text_async(image: Uint8Array): Promise<unknown>;
}

export interface OnDeviceDeps {
  platform: string;
  isOnDeviceEnabled(): Promise<boolean>;
  loadNative(): NativeLoad<TextRecognition>;
}

export const loadTextRecognition = (platform: string) =>
  loadMacModule<TextRecognition>(platform, 'tamb-card-text-recognition', ['recognize_text_async']);

/** A gate that can't be read is off. */
export const readOnDeviceGate = ({ isOnDeviceEnabled }: OnDeviceDeps, area: string): Promise<boolean> =>
  Promise.try(isOnDeviceEnabled).catch((error: unknown) => {
    reportWithoutMessage(area, 'gate-read', error);
    return false;
  });

export function zeroPhotos(photos: readonly CardPhoto[]): void {
  for (const { image } of photos) image.fill(0);
}

/** The picture of a card stays in this process no longer than it must. */
export function recognizeAndZero(native: TextRecognition, photo: CardPhoto): Promise<unknown> {
  const recognition = native.recognize_text_async(photo.image);
  zeroPhotos([photo]);
  return recognition;
}
