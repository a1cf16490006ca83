import { join } from 'node:path';
import type { ArgsOf } from '../../contracts/host/mainEdge.ts';
import type { Picture, Pictures } from '../../desktop-runtime/contract/pictures.ts';
import { writeFileAtomic } from '../../foundation/durable/atomicWrite.ts';
import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { RosterPhotos } from './rosterPhotos.ts';

type ContactPhoto = NonNullable<ArgsOf<'openOrvoBotMessagingContactCard'>['photos']>[number];

export interface ContactCardDeps {
  name: string;
  folder: string;
  pictures: Pick<Pictures, 'decode'>;
  rosterPhotos: Pick<RosterPhotos, 'load'>;
  /** Gives an empty text, or the system's message if it fails. */
  openFile(path: string): Promise<string>;
}

const PHOTO_SIDE = 256;
const PHOTO_QUALITY = 85;

/** Hands the system a contact for the number under which the user texts their Bots. */
export function contactCardHandlers({ name, folder, pictures, rosterPhotos, openFile }: ContactCardDeps) {
  const firstJpegOf = async (photos: readonly ContactPhoto[]) => {
    for (const photo of photos) {
      try {
        const bytes =
          photo.kind === 'roster'
            ? await rosterPhotos.load(photo.key)
            : Buffer.from(photo.dataUrl.slice(photo.dataUrl.indexOf(',') + 1), 'base64');
        const picture = bytes && (await pictures.decode(bytes));
        if (picture && Math.min(picture.width, picture.height) >= 1) return await squareJpegOf(picture);
      } catch (error) {
        reportDesktopEdgeFailure('orvo-bot-messaging', 'avatar-fetch', error);
      }
    }
    return null;
  };
  return {
    async openOrvoBotMessagingContactCard({ lineNumber, photos = [] }) {
      const path = join(folder, 'contact.vcf');
      await writeFileAtomic(path, vCardOf(name, lineNumber, await firstJpegOf(photos)), { mode: 0o600 });
      const problem = await openFile(path);
      if (problem) throw new Error(problem);
    },
  } satisfies Partial<MainEdgeHandlers>;
}

function squareJpegOf(picture: Picture): Promise<Uint8Array> {
  const side = Math.min(picture.width, picture.height);
  const [x, y] = [Math.floor((picture.width - side) / 2), Math.floor((picture.height - side) / 2)];
  const square = picture.crop({ x, y, width: side, height: side });
  return (side > PHOTO_SIDE ? square.resize(PHOTO_SIDE, PHOTO_SIDE, 'best') : square).encode(
    'jpeg',
    PHOTO_QUALITY,
  );
}

const escaped = (value: string) => value.replaceAll(/[\\,;]/g, '\\$&').replaceAll(/[\r\n]+/g, '\\n');

const vCardOf = (name: string, lineNumber: string, jpeg: Uint8Array | null): string =>
  [
    'BEGIN:VCARD',
    'VERSION:3.0',
    `N:;${escaped(name)};;;`,
    `FN:${escaped(name)}`,
    `TEL;TYPE=CELL:${escaped(lineNumber)}`,
    // No line may be longer than 75 bytes.
    ...(jpeg ? [`PHOTO;ENCODING=b;TYPE=JPEG:${jpeg.toBase64()}`.replaceAll(/.{74}(?=.)/g, '$&\r\n ')] : []),
    'END:VCARD',
    '',
  ].join('\r\n');
