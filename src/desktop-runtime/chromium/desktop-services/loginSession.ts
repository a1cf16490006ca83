import type { BusObject, DesktopBus } from './bus.ts';

/** What the login service says of the user's session. */
export interface LoginSession {
  isLocked: boolean;
  /** False while another user sits at the computer. */
  isActive: boolean;
  /** Since when nobody has touched anything, as far as the desktop tells; null while somebody does. */
  idleSinceMs: number | null;
}

export interface LoginEvents {
  onSession(session: LoginSession): void;
  onSleep(begins: boolean): void;
  onShutdown(): void;
}

const SERVICE = 'org.freedesktop.login1';
const ROOT = '/org/freedesktop/login1';
const MANAGER: BusObject = { service: SERVICE, path: ROOT, interface: `${SERVICE}.Manager` };
const PROPERTIES = 'org.freedesktop.DBus.Properties';

interface SessionProperties {
  Id: string;
  LockedHint: boolean;
  Active: boolean;
  IdleHint: boolean;
  /** Since when the session has been idle, in microseconds. */
  IdleSinceHint: bigint;
}

/** Rejects where there is no such service, or no session of ours. */
export async function followLogin(bus: DesktopBus, events: LoginEvents): Promise<void> {
  const readAll = (path: string) =>
    bus.ask<SessionProperties>(
      { service: SERVICE, path, interface: PROPERTIES },
      'GetAll',
      's',
      `${SERVICE}.Session`,
    );
  const { Id } = await readAll(`${ROOT}/session/auto`);
  const path = await bus.ask<string>(MANAGER, 'GetSession', 's', Id);

  const tell = async () => {
    const session = await readAll(path);
    events.onSession({
      isLocked: session.LockedHint,
      isActive: session.Active,
      idleSinceMs: session.IdleHint ? Number(session.IdleSinceHint) / 1000 : null,
    });
  };
  // A service that has gone away says nothing new, and what it said last holds on.
  const tellChange = () => void tell().catch(() => {});
  bus.onSignal({ service: SERVICE, path, interface: PROPERTIES }, 'PropertiesChanged', tellChange);
  bus.onSignal(MANAGER, 'PrepareForSleep', events.onSleep);
  bus.onSignal(MANAGER, 'PrepareForShutdown', (begins: boolean) => begins && events.onShutdown());
  await tell();
}
