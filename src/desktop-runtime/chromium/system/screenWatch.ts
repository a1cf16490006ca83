import type { BridgeChannels } from '../../contract/channels.ts';
import type { Display } from '../../contract/system.ts';
import type { Value } from '../../../foundation/ports/value.ts';
import { SCREENS_CHANNEL } from './screens.ts';

/** Runs in the bridge's world of each app window: only a page can ask the browser for the screens. */
declare const bridge: BridgeChannels;

interface Screen extends EventTarget {
  left: number;
  top: number;
  width: number;
  height: number;
  availLeft: number;
  availTop: number;
  availWidth: number;
  availHeight: number;
  devicePixelRatio: number;
  isPrimary: boolean;
}
interface ScreenDetails extends EventTarget {
  screens: readonly Screen[];
}
declare const getScreenDetails: () => Promise<ScreenDetails>;

const read = (screen: Screen): Display => ({
  area: { x: screen.left, y: screen.top, width: screen.width, height: screen.height },
  workArea: {
    x: screen.availLeft,
    y: screen.availTop,
    width: screen.availWidth,
    height: screen.availHeight,
  },
  scale: screen.devicePixelRatio,
  isPrimary: screen.isPrimary,
});

async function follow(): Promise<void> {
  const details = await getScreenDetails();
  const tell = () => {
    // Each screen tells of its own size. Adding the same listener again changes nothing.
    for (const screen of details.screens) screen.addEventListener('change', tell);
    bridge.note(SCREENS_CHANNEL, details.screens.map(read) as unknown as Value);
  };
  details.addEventListener('screenschange', tell);
  tell();
}

addEventListener('load', () => void follow());
