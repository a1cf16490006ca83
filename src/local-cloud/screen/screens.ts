import type { WebSocket } from 'ws';
import type { Clock } from '../../foundation/clock.ts';
import { createPollingPolicy } from '../../foundation/timing/polling.ts';
import { parseJsonOrUndefined } from '../../foundation/validate/json.ts';
import { flag, number, text } from '../../foundation/validate/namedValidators.ts';
import type { RpcValidator } from '../../foundation/validate/rpcValidator.ts';
import { rpcVariants } from '../../foundation/validate/rpcVariants.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { click, createDesktop, type Desktop, type Disturbance, pressKey } from './desktop.ts';
import { drawDesktop } from './drawDesktop.ts';
import { PLACES } from './places.ts';
import type { ToPage, ToScreen } from './wire.ts';

const toScreen: RpcValidator<ToScreen> = rpcVariants('kind', {
  'frame-request': {},
  quality: { level: number },
  key: { key: text, isDown: flag },
  pointer: { x: number, y: number, buttons: number },
  paste: { text },
});

/** The desktops of all boxes, and who looks at them. */
export interface Screens {
  /** `fork` names a desktop beside the box's main one, whose name is empty. */
  show(socket: WebSocket, account: CloudAccount, fork: string): void;
  /** Every text on a box's main desktop. */
  read(account: CloudAccount): string[];
  /** A frozen connection stays open and silent until it is dropped. */
  disturb(kind: Disturbance): void;
}

interface Viewer {
  desktop: Desktop;
  refresh(): void;
  disturb(kind: Disturbance): void;
}

export function createScreens(deps: { clock: Clock; isRunning(account: CloudAccount): boolean }): Screens {
  const { clock } = deps;
  const desktops = new WeakMap<CloudAccount, Map<string, Desktop>>();
  const viewers = new Set<Viewer>();
  const ticking = createPollingPolicy({ name: 'screen-clock', intervalMs: 250, clock });

  const desktopOf = (account: CloudAccount, fork: string) => {
    const ofBox = desktops.get(account) ?? new Map<string, Desktop>();
    const desktop = ofBox.get(fork) ?? createDesktop();
    desktops.set(account, ofBox.set(fork, desktop));
    return desktop;
  };

  const show: Screens['show'] = (socket, account, fork) => {
    const desktop = desktopOf(account, fork);
    const alongside = () => [...viewers].filter((other) => other.desktop === desktop);
    const sent = { frame: '', clipboard: desktop.clipboard };
    let wantsFrame = false;
    let isFrozen = false;
    let heldButtons = 0;
    const encode = (message: ToPage) => JSON.stringify(message);

    const viewer: Viewer = {
      desktop,
      refresh() {
        if (!deps.isRunning(account)) return socket.terminate();
        if (isFrozen) return;
        if (sent.clipboard !== desktop.clipboard)
          socket.send(encode({ kind: 'clipboard', text: desktop.clipboard }));
        sent.clipboard = desktop.clipboard;
        if (!wantsFrame) return;
        const { width, height } = PLACES.screen;
        const frame = encode({ kind: 'frame', width, height, strokes: drawDesktop(desktop, clock.now()) });
        if (frame === sent.frame) return;
        wantsFrame = false;
        sent.frame = frame;
        socket.send(frame);
      },
      disturb: (kind) => (kind === 'drop' ? socket.terminate() : void (isFrozen = true)),
    };

    const take = (message: ToScreen) => {
      if (message.kind === 'frame-request') wantsFrame = true;
      else if (message.kind === 'paste') sent.clipboard = desktop.clipboard = message.text;
      else if (message.kind === 'pointer') {
        if (message.buttons & ~heldButtons & 1) click(desktop, message);
        heldButtons = message.buttons;
      } else if (message.kind === 'key') {
        const disturbance = pressKey(desktop, message.key, message.isDown);
        if (disturbance) for (const other of alongside()) other.disturb(disturbance);
      }
    };

    viewers.add(viewer);
    const ticks = ticking.start(async () => viewer.refresh());
    socket.on('message', (data: Buffer) => {
      const message = toScreen.check(parseJsonOrUndefined(data.toString()), []);
      if (!message.ok || isFrozen) return;
      take(message.value);
      for (const other of alongside()) other.refresh();
    });
    socket.on('error', () => {});
    socket.on('close', () => {
      ticks.dispose();
      viewers.delete(viewer);
      desktop.holdsControl = false;
    });
  };

  return {
    show,
    read: (account) =>
      drawDesktop(desktopOf(account, ''), clock.now()).flatMap((stroke) =>
        stroke.kind === 'text' ? stroke.text + (stroke.hasCaret ? '|' : '') : [],
      ),
    disturb: (kind) => viewers.forEach((viewer) => viewer.disturb(kind)),
  };
}
