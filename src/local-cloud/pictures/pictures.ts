import { isKeyOf } from '../../foundation/validate/records.ts';
import { type Dice, diceOf } from './dice.ts';
import { pngOf } from './pngOf.ts';
import { car, dish, hotel, landscape, room } from './scenes.ts';
import { avatar, logo, product } from './things.ts';

/** Each gives SVG. The seed comes from a request, so none writes it into the picture as it is. */
const DRAWINGS = { landscape, hotel, room, dish, car, product, logo, avatar } satisfies Record<
  string,
  (dice: Dice, seed: string) => string
>;

/** The address of a picture, which is the same for the same seed. */
export type PictureAddress = (subject: keyof typeof DRAWINGS, seed: string, format?: 'svg' | 'png') => string;

export const pictureAddressAt =
  (websiteUrl: string): PictureAddress =>
  (subject, seed, format = 'svg') =>
    `${websiteUrl}/pictures/${subject}?${new URLSearchParams({ seed, format })}`;

/** For the website. */
export async function pictureAt({
  pathname,
  searchParams,
}: URL): Promise<{ contentType: string; bytes: Buffer } | undefined> {
  const subject = /^\/pictures\/(\w+)$/.exec(pathname)?.[1];
  if (!isKeyOf(DRAWINGS, subject)) return undefined;
  const seed = searchParams.get('seed') ?? '';
  const bytes = Buffer.from(DRAWINGS[subject](diceOf(`${subject}/${seed}`), seed));
  if (searchParams.get('format') !== 'png') return { contentType: 'image/svg+xml', bytes };
  return { contentType: 'image/png', bytes: await pngOf(bytes) };
}
