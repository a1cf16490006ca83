import type { PickTarget } from '../../../contracts/bridges/captureOverlay.ts';
import type { Picture } from '../../../desktop-runtime/contract/pictures.ts';
import type { Rect } from '../../../desktop-runtime/contract/values.ts';
import type { AppWindow } from '../../../desktop-runtime/contract/windows.ts';
import { errorLogTag } from '../../../foundation/errors/errorText.ts';
import { dataUrlOf } from '../../library-and-media/renditions/attachmentImages.ts';
import { captureFailed, captureFileName } from './captureResult.ts';
import type { CaptureSource } from './screenCapture.ts';

const MAIN_WINDOW = 'main';

/**
 * For desktops on which the app sees its own window alone. The picture is taken once, when the user asks: they pick
 * from that, and so send nothing that they haven't seen.
 */
export const createOwnWindowSource = (deps: {
  getMainWindow(): AppWindow | null;
  appName: string;
  now(): number;
}): CaptureSource => ({
  async begin() {
    const window = deps.getMainWindow();
    if (!window || window.isGone || !window.state.isShown || window.state.isMinimized)
      return captureFailed('unsupported');
    const { content } = window.state;
    try {
      const picture = await window.picture();
      const target: PickTarget = { id: MAIN_WINDOW, owner: deps.appName, bounds: content };
      return {
        kind: 'ready',
        targets: [target],
        bounds: content,
        pictureUrl: dataUrlOf('image/png', await picture.encode('png')),
        async take(request) {
          if (request.kind === 'window' && request.windowId !== MAIN_WINDOW)
            return captureFailed('not_found');
          const part = request.kind === 'window' ? content : commonPart(request.rect, content);
          if (!part) return captureFailed('unsupported');
          const cut = picture.crop(inPicture(part, content, picture));
          return {
            kind: 'captured',
            image: {
              filename: captureFileName(deps.now()),
              bytes: await cut.encode('png'),
              pixelWidth: cut.width,
              pixelHeight: cut.height,
              scale: 1,
            },
          };
        },
      };
    } catch (error) {
      return captureFailed('capture_failed', errorLogTag(error));
    }
  },
});

/** The browser draws its picture in the screen's own pixels. */
function inPicture(part: Rect, content: Rect, picture: Picture): Rect {
  const scale = picture.width / content.width;
  const x = Math.round((part.x - content.x) * scale);
  const y = Math.round((part.y - content.y) * scale);
  return {
    x,
    y,
    width: Math.min(Math.round(part.width * scale), picture.width - x),
    height: Math.min(Math.round(part.height * scale), picture.height - y),
  };
}

function commonPart(one: Rect, other: Rect): Rect | null {
  const x = Math.max(one.x, other.x);
  const y = Math.max(one.y, other.y);
  const width = Math.min(one.x + one.width, other.x + other.width) - x;
  const height = Math.min(one.y + one.height, other.y + other.height) - y;
  return width >= 1 && height >= 1 ? { x, y, width, height } : null;
}
