import { VNC_ELEMENT_IDS, vncStateClass } from '../../../contracts/bridges/vncClient.ts';

/** Its text is run in the screen's page, so it uses nothing from outside itself. */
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

export const PAINTED_PROBE = `(${isVncCanvasPainted.toString()})(
  () => document.getElementById('${VNC_ELEMENT_IDS.canvas}'), '${vncStateClass('connected')}')`;
