import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import type { Size } from '../../platform/app-kit/pan-zoom/zoom.ts';

const longestProbe = createDelayPolicy({ name: 'video-size-probe', delayMs: 8000 });

const sizeOrNull = (width: number, height: number): Size | null =>
  width > 0 && height > 0 ? { width, height } : null;

export function probeImageSize(src: string): Promise<Size | null> {
  const image = new Image();
  return new Promise((resolve) => {
    image.addEventListener('load', () => resolve(sizeOrNull(image.naturalWidth, image.naturalHeight)));
    image.addEventListener('error', () => resolve(null));
    image.src = src;
  });
}

export function probeVideoSize(src: string): Promise<Size | null> {
  const video = Object.assign(document.createElement('video'), { muted: true, preload: 'metadata' });
  const listening = new AbortController();
  return new Promise((resolve) => {
    const end = () => {
      resolve(sizeOrNull(video.videoWidth, video.videoHeight));
      timer.dispose();
      listening.abort();
      // Without this, the element would keep the file open.
      video.removeAttribute('src');
      video.load();
    };
    const timer = longestProbe.arm(end);
    for (const type of ['loadedmetadata', 'error']) video.addEventListener(type, end, listening);
    video.src = src;
  });
}
