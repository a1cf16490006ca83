import type { Pictures } from '../../../desktop-runtime/contract/pictures.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import { dataUrlOf } from '../renditions/attachmentImages.ts';

/** A part of it is then still as sharp as an avatar is drawn. */
const MOST_PX = 1024;

export type PreparerReply =
  { kind: 'prepared'; dataUrl: string } | { kind: 'undecodable' } | { kind: 'failed'; errorClass: string };

/** A whole picture, upright, as a PNG. Which part of it becomes the avatar is chosen in the page. */
export async function prepareImage(
  pictures: Pick<Pictures, 'decode'>,
  bytes: Uint8Array,
): Promise<PreparerReply> {
  try {
    const picture = await pictures.decode(bytes);
    if (!picture) return { kind: 'undecodable' };
    const scale = Math.min(1, MOST_PX / Math.max(picture.width, picture.height));
    const scaled = (side: number) => Math.max(1, Math.round(side * scale));
    const png = await picture.resize(scaled(picture.width), scaled(picture.height), 'best').encode('png');
    return { kind: 'prepared', dataUrl: dataUrlOf('image/png', png) };
  } catch (error) {
    return { kind: 'failed', errorClass: errorClassText(error) };
  }
}
