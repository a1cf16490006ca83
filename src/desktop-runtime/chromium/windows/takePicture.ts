import type { Picture } from '../../contract/pictures.ts';
import type { Rect } from '../../contract/values.ts';
import { createPictures } from '../../pictures/pictures.ts';
import type { Session } from '../browser/devtools.ts';

/** Shows the page, whatever lies over its window. */
export async function takePicture(session: Session, area?: Rect): Promise<Picture> {
  const { data } = await session.send('Page.captureScreenshot', {
    format: 'png',
    ...(area && { clip: { ...area, scale: 1 } }),
  });
  const picture = await createPictures().decode(Buffer.from(data, 'base64'));
  if (!picture) throw new Error('the browser returned no readable screenshot');
  return picture;
}
