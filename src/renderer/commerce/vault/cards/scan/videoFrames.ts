import type { CardPhoto } from '../../../../../contracts/host/cardPhotos.ts';
import type { Glance } from './scanCard.ts';

const PHOTO_WIDTH_PX = 1600;
const PHOTO_QUALITY = 0.9;
const GLANCE = { width: 32, height: 20 };

const hasPicture = ({ readyState, videoWidth }: HTMLVideoElement) =>
  readyState >= HTMLMediaElement.HAVE_CURRENT_DATA && videoWidth > 0;

/** Reads the pictures of a playing camera. */
export function createVideoFrames(video: HTMLVideoElement) {
  const small = new OffscreenCanvas(GLANCE.width, GLANCE.height);
  return {
    glance(): Glance | null {
      const context = small.getContext('2d', { willReadFrequently: true });
      if (!context || !hasPicture(video)) return null;
      context.drawImage(video, 0, 0, GLANCE.width, GLANCE.height);
      const { data } = context.getImageData(0, 0, GLANCE.width, GLANCE.height);
      return Uint8Array.from({ length: data.length / 4 }, (_, place) => {
        const [red = 0, green = 0, blue = 0] = data.subarray(place * 4, place * 4 + 3);
        return (red + 2 * green + blue) / 4;
      });
    },
    async capture(): Promise<CardPhoto | null> {
      if (!hasPicture(video)) return null;
      const scale = Math.min(1, PHOTO_WIDTH_PX / video.videoWidth);
      const sheet = new OffscreenCanvas(
        Math.round(video.videoWidth * scale),
        Math.round(video.videoHeight * scale),
      );
      const context = sheet.getContext('2d');
      if (!context) return null;
      context.drawImage(video, 0, 0, sheet.width, sheet.height);
      const blob = await sheet.convertToBlob({ type: 'image/jpeg', quality: PHOTO_QUALITY });
      return { image: await blob.bytes(), mimeType: 'image/jpeg' };
    },
  };
}
