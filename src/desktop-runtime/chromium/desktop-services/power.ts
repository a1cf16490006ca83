import { type Clock, realClock } from '../../../foundation/clock.ts';
import { createEvents, createListeners, type Stop } from '../../../foundation/ports/listeners.ts';
import type { Power, PowerEvent } from '../../contract/system.ts';
import type { BusObject, DesktopBus } from './bus.ts';
import { followLogin, type LoginSession } from './loginSession.ts';

export interface FollowedPower extends Power {
  onShutdown(fn: () => void): Stop;
  follow(buses: { system: DesktopBus; session: DesktopBus }): Promise<void>;
}

/** The desktops' names for the same service. */
const screensavers: BusObject[] = ['org.freedesktop.ScreenSaver', 'org.gnome.ScreenSaver'].map((name) => ({
  service: name,
  path: `/${name.replaceAll('.', '/')}`,
  interface: name,
  isOptional: true,
}));

/** Where the desktop tells nothing, the user counts as being at work. */
export function createPower(idleMsOfScreen: () => number | null, clock: Clock = realClock): FollowedPower {
  const events = createEvents<PowerEvent>();
  const shutdowns = createListeners();
  let session: LoginSession = { isLocked: false, isActive: true, idleSinceMs: null };
  let desktop: DesktopBus | null = null;

  const hearSession = (next: LoginSession) => {
    const before = session;
    session = next;
    if (next.isLocked !== before.isLocked) events.tell(next.isLocked ? 'lock' : 'unlock');
    if (next.isActive !== before.isActive) events.tell(next.isActive ? 'user-back' : 'user-away');
  };
  const idleMs = () => {
    const { idleSinceMs } = session;
    return idleMsOfScreen() ?? (idleSinceMs === null ? 0 : clock.now() - idleSinceMs);
  };

  return {
    idleSeconds: () => Math.max(0, Math.floor(idleMs() / 1000)),
    isLocked: () => session.isLocked,
    async isScreensaverOn() {
      for (const screensaver of screensavers)
        if (await desktop?.ask<boolean>(screensaver, 'GetActive').catch(() => false)) return true;
      return false;
    },
    on: events.on,
    onShutdown: shutdowns.add,
    async follow(buses) {
      desktop = buses.session;
      await followLogin(buses.system, {
        onSession: hearSession,
        onSleep: (begins) => events.tell(begins ? 'suspend' : 'resume'),
        onShutdown: shutdowns.tell,
      });
    },
  };
}
