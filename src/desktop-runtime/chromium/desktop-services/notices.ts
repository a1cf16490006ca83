import { createEvents } from '../../../foundation/ports/listeners.ts';
import { createRetryPolicy } from '../../../foundation/timing/retry.ts';
import type { Notice, NoticeOptions, System } from '../../contract/system.ts';
import { BUS, type BusObject, type DesktopBus } from './bus.ts';

export interface DesktopNotices {
  notice: System['notice'];
  follow(bus: DesktopBus): Promise<void>;
}

const NAME = 'org.freedesktop.Notifications';
const SERVICE: BusObject = { service: NAME, path: '/org/freedesktop/Notifications', interface: NAME };

/** The desktop's name for a click on the notice itself. */
const CLICK = 'default';

/** GNOME's service takes its name a moment before it answers. */
const meeting = createRetryPolicy({
  name: 'tamb-desktop-notices',
  initialDelayMs: 500,
  maxDelayMs: 5000,
  maxAttempts: 5,
});

type Happening = 'click' | 'close';

interface Desk {
  bus: DesktopBus;
  abilities: readonly string[];
}

export interface NoticesParts {
  appName: string;
  /** The name of the installed icon, and of the app's desktop entry. Empty where nothing is installed. */
  icon: string;
}

/** Speaks to the desktop itself: a tool would show the words to all users of the computer, in the list of processes. */
export function createNotices(parts: NoticesParts): DesktopNotices {
  let desk: Desk | null = null;
  /** The shown notices, by the numbers that the desktop gives them. */
  const shown = new Map<number, (what: Happening) => void>();
  /** Somebody may click before the desktop's answer has given the number. */
  const early = { awaited: 0, heard: [] as [number, Happening][] };

  const hear = (number: number, what: Happening) => {
    const tell = shown.get(number);
    if (!tell) {
      if (early.awaited > 0) early.heard.push([number, what]);
      return;
    }
    if (what === 'close') shown.delete(number);
    tell(what);
  };

  const make = (options: NoticeOptions): Notice => {
    const events = createEvents<Happening>();
    let number: Promise<number> | null = null;
    const settle = (given: number | null) => {
      const { heard } = early;
      early.awaited--;
      if (early.awaited === 0) early.heard = [];
      if (given === null) return events.tell('close');
      shown.set(given, events.tell);
      for (const [of, what] of heard) if (of === given) hear(of, what);
    };
    return {
      on: events.on,
      once: events.once,
      show() {
        if (!desk) throw new Error('this desktop has no notification service');
        number = desk.bus.ask<number>(SERVICE, 'Notify', 'susssasa{sv}i', ...messageOf(parts, options, desk));
        early.awaited++;
        number.then(settle, () => settle(null));
      },
      close() {
        const { bus } = desk ?? {};
        // The desktop then tells that it is closed.
        number?.then((given) => bus?.ask(SERVICE, 'CloseNotification', 'u', given)).catch(() => {});
      },
    };
  };

  return {
    notice: { isSupported: () => desk !== null, make },
    async follow(bus) {
      const meet = async () => {
        desk = { bus, abilities: await bus.ask<string[]>(SERVICE, 'GetCapabilities') };
      };
      bus.onSignal(SERVICE, 'ActionInvoked', (number: number, action: string) => {
        if (action === CLICK) hear(number, 'click');
      });
      bus.onSignal(SERVICE, 'NotificationClosed', (number: number) => hear(number, 'close'));
      // In a session that has just begun, the app can be there before the service that shows notices.
      bus.onSignal(BUS, 'NameOwnerChanged', (name: string, _before: string, owner: string) => {
        if (name === NAME && owner) meeting.runWithRetry(meet).catch(() => {});
      });
      await meet();
    },
  };
}

function messageOf({ appName, icon }: NoticesParts, options: NoticeOptions, { abilities }: Desk): unknown[] {
  const { title, body, silent, urgency, clickLabel = '' } = options;
  const replaces = 0;
  const text = abilities.includes('body-markup') ? body.replaceAll(/[&<>]/g, (mark) => MARKS[mark]!) : body;
  const actions = abilities.includes('actions') ? [CLICK, clickLabel] : [];
  const hints = [
    ['urgency', ['y', urgency === 'critical' ? 2 : 1]],
    ['suppress-sound', ['b', silent]],
    ...(icon ? [['desktop-entry', ['s', icon]]] : []),
  ];
  const asLongAsUsual = -1;
  return [appName, replaces, icon, title, text, actions, hints, asLongAsUsual];
}

/** Named entities, since GNOME would show numbered ones as they are. */
const MARKS: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;' };
