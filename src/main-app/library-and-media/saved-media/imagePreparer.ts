import type { Pictures } from '../../../desktop-runtime/contract/pictures.ts';
import { errorClassText } from '../../../foundation/errors/errorText.ts';
import { dataUrlOf } from '../renditions/attachmentImages.ts';

const AVATAR_EDGE = 512;

export type PreparerReply =
  { kind: 'prepared'; dataUrl: string } | { kind: 'undecodable' } | { kind: 'failed'; errorClass: string };

/** The middle square of a picture, upright, as a PNG. */
export async function prepareImage(
  pictures: Pick<Pictures, 'decode'>,
  bytes: Uint8Array,
): Promise<PreparerReply> {
  try {
    const picture = await pictures.decode(bytes);
    if (!picture) return { kind: 'undecodable' };
    const side = Math.min(picture.width, picture.height);
    const [x, y] = [Math.floor((picture.width - side) / 2), Math.floor((picture.height - side) / 2)];
    const edge = Math.min(side, AVATAR_EDGE);
    const png = await picture
      .crop({ x, y, width: side, height: side })
      .resize(edge, edge, 'best')
      .encode('png');
    return { kind: 'prepared', dataUrl: dataUrlOf('image/png', png) };
  } catch (error) {
    return { kind: 'failed', errorClass: errorClassText(error) };
  }
}
