import type { Display } from '../../contract/system.ts';
import type { Rect } from '../../contract/values.ts';
import type { XConnection } from './connection.ts';
import { queryExtension } from './extensions.ts';
import { request, words } from './packets.ts';
import type { XProperties } from './properties.ts';

const GET_MONITORS = 42;

/** The screens and the parts of them that panels leave free. */
export async function readScreens(connection: XConnection, properties: XProperties): Promise<Display[]> {
  const { root } = connection;
  const [monitors, free, scale] = await Promise.all([
    readMonitors(connection),
    properties.read(root, '_NET_WORKAREA'),
    readScale(connection, properties),
  ]);
  const inOurPixels = ({ x, y, width, height }: Rect): Rect => ({
    x: Math.round(x / scale),
    y: Math.round(y / scale),
    width: Math.round(width / scale),
    height: Math.round(height / scale),
  });
  // One rectangle for all screens, which is that of the first desktop.
  const [x, y, width, height] = free;
  const workArea = height === undefined ? null : { x: x!, y: y!, width: width!, height };
  return monitors.map(({ area, isPrimary }) => ({
    area: inOurPixels(area),
    workArea: inOurPixels((workArea && commonPart(area, workArea)) ?? area),
    scale,
    isPrimary,
  }));
}

interface Monitor {
  area: Rect;
  isPrimary: boolean;
}

async function readMonitors(connection: XConnection): Promise<Monitor[]> {
  const { root, screen, ask } = connection;
  const onlyActive = 1;
  try {
    const { opcode } = await queryExtension(connection, 'RANDR');
    const reply = await ask(request(opcode, GET_MONITORS, root, onlyActive));
    const monitors: Monitor[] = [];
    let at = 32;
    for (let left = reply.readUInt32LE(12); left > 0; left--) {
      const [x, y] = [reply.readInt16LE(at + 8), reply.readInt16LE(at + 10)];
      const [width, height] = [reply.readUInt16LE(at + 12), reply.readUInt16LE(at + 14)];
      monitors.push({ area: { x, y, width, height }, isPrimary: reply[at + 4] === 1 });
      const outputs = reply.readUInt16LE(at + 6);
      at += 24 + 4 * outputs;
    }
    if (monitors.length > 0) return monitors;
  } catch {
    // Old servers don't know the question, and have one screen.
  }
  return [{ area: { x: 0, y: 0, ...screen }, isPrimary: true }];
}

/** As near as the desktop's settings tell. A page knows the browser's own number. */
async function readScale({ root }: XConnection, properties: XProperties): Promise<number> {
  const [resources, pixelSize] = await Promise.all([
    properties.readText(root, 'RESOURCE_MANAGER'),
    readUncountedPixelSize(properties).catch(() => 1),
  ]);
  // In dots per inch, of which 96 are the ordinary number.
  const [, dpi = 96] = /^Xft\.dpi:\s*([\d.]+)/m.exec(resources) ?? [];
  return Math.max(1, (Number(dpi) / 96) * pixelSize);
}

const PIXEL_SIZE = 'Gdk/WindowScalingFactor';
const DPI_WITHOUT_IT = 'Gdk/UnscaledDPI';

/** The factor by which the desktop enlarges pixels, where its dots per inch don't include that, as on XFCE. */
async function readUncountedPixelSize(properties: XProperties): Promise<number> {
  const teller = await properties.holderOf('_XSETTINGS_S0');
  if (teller === null) return 1;
  const settings = words(...(await properties.read(teller, '_XSETTINGS_SETTINGS')));
  const at = settings.indexOf(PIXEL_SIZE);
  if (at < 0 || settings.includes(DPI_WITHOUT_IT)) return 1;
  // The name is filled up to whole words. Before the value comes the number of its last change.
  return settings.readUInt32LE(at + Math.ceil(PIXEL_SIZE.length / 4) * 4 + 4);
}

function commonPart(one: Rect, other: Rect): Rect | null {
  const x = Math.max(one.x, other.x);
  const y = Math.max(one.y, other.y);
  const width = Math.min(one.x + one.width, other.x + other.width) - x;
  const height = Math.min(one.y + one.height, other.y + other.height) - y;
  return width > 0 && height > 0 ? { x, y, width, height } : null;
}
