import { paintScenery } from './scenery.ts';

export const FILM_SIZE = { width: 640, height: 360 };
const FRAME_COUNT = 48;
const FRAME_MS = 100;
/** What a WebP file has before its one VP8 frame. */
const WEBP_HEADER_BYTES = 20;

const uint = (value: number) => Buffer.from(value.toString(16).padStart(8, '0'), 'hex');

/** An element of the container: its id, its size in four bytes, its content. */
function element(id: string, ...content: Buffer[]): Buffer {
  const body = Buffer.concat(content);
  return Buffer.concat([Buffer.from(id, 'hex'), uint(0x1000_0000 + body.length), body]);
}

/** A day over the bay, as WebM. A lossy WebP picture is a VP8 key frame, so no video encoder is needed. */
export async function makeFilm(): Promise<Buffer> {
  const duration = Buffer.alloc(8);
  duration.writeDoubleBE(FRAME_COUNT * FRAME_MS);
  const cluster = async (index: number) => {
    const webp = await paintScenery({ ...FILM_SIZE, daytime: 0.12 + (0.8 * index) / FRAME_COUNT }, 'webp');
    const keyFrameOfTrackOne = Buffer.from([0x81, 0, 0, 0x80]);
    const block = element('a3', keyFrameOfTrackOne, webp.subarray(WEBP_HEADER_BYTES));
    return element('1f43b675', element('e7', uint(index * FRAME_MS)), block);
  };
  const header = element('1a45dfa3', element('4282', Buffer.from('webm')));
  const info = element('1549a966', element('2ad7b1', uint(1_000_000)), element('4489', duration));
  const size = element('e0', element('b0', uint(FILM_SIZE.width)), element('ba', uint(FILM_SIZE.height)));
  const videoTrackOne = ['d7', '73c5', '83'].map((id) => element(id, uint(1)));
  const tracks = element(
    '1654ae6b',
    element('ae', ...videoTrackOne, element('86', Buffer.from('V_VP8')), size),
  );
  const clusters = await Promise.all(Array.from({ length: FRAME_COUNT }, (_, index) => cluster(index)));
  return Buffer.concat([header, element('18538067', info, tracks, ...clusters)]);
}
