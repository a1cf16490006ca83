import { wholeNumber } from '../../../foundation/validate/namedValidators.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import { VNC_ELEMENT_IDS, vncStateClass } from '../../../contracts/bridges/vncClient.ts';

/** Its source is run in the screen's page, so it uses nothing from outside itself. */
function isVncCanvasPainted(canvasOf: () => HTMLCanvasElement | null, connectedClass: string): boolean {
  if (!document.documentElement.classList.contains(connectedClass)) return false;
  const canvas = canvasOf();
  if (!canvas || canvas.width === 0) return false;
  const context = canvas.getContext('2d');
  // A canvas that can't be read mustn't keep the picture hidden.
  if (!context) return true;
  const samples = [
    [0.5, 0.5],
    [0.25, 0.25],
    [0.75, 0.75],
    [0.25, 0.75],
    [0.75, 0.25],
  ] as const;
  return samples.some(
    ([x, y]) =>
      context.getImageData(Math.floor(canvas.width * x), Math.floor(canvas.height * y), 1, 1).data[3] !== 0,
  );
}

const CANVAS = `document.getElementById('${VNC_ELEMENT_IDS.canvas}')`;

/** Its value is false until there is a picture, and then the picture's size. */
export const PAINTED_PROBE = `(${isVncCanvasPainted.toString()})(() => ${CANVAS}, '${vncStateClass('connected')}')
  && { width: ${CANVAS}.width, height: ${CANVAS}.height }`;

export interface ScreenSize {
  width: number;
  height: number;
}

const LONGEST_SIDE = 32_768;
const screenSize = rpcObject({
  width: wholeNumber('width', 1, LONGEST_SIDE),
  height: wholeNumber('height', 1, LONGEST_SIDE),
});

export function paintedSizeOf(answer: unknown): ScreenSize | null {
  const read = screenSize.check(answer, []);
  return read.ok ? read.value : null;
}
