import { createEvents } from '../../../foundation/ports/listeners.ts';
import type { Notice, NoticeOptions, System } from '../../contract/system.ts';
import type { BusObject, DesktopBus } from './bus.ts';

export interface DesktopNotices {
  notice: System['notice'];
  follow(bus: DesktopBus): Promise<void>;
}

const NAME = 'org.freedesktop.Notifications';
const SERVICE: BusObject = { service: NAME, path: '/org/freedesktop/Notifications', interface: NAME };

/** The desktop's name for a click on the notice itself. */
const CLICK = 'default';

interface Desk {
  bus: DesktopBus;
  abilities: readonly string[];
}

export function createNotices(appName: string): DesktopNotices {
  let desk: Desk | null = null;
  /** By the numbers that the desktop gives them. */
  const shown = new Map<number, (what: 'click' | 'close') => void>();

  const make = (options: NoticeOptions): Notice => {
    const events = createEvents<'click' | 'close'>();
    let number: Promise<number> | null = null;
    const end = () => events.tell('close');
    return {
      on: events.on,
      once: events.once,
      show() {
        if (!desk) throw new Error('this desktop shows no notices');
        number = desk.bus.ask<number>(
          SERVICE,
          'Notify',
          'susssasa{sv}i',
          ...messageOf(appName, options, desk),
        );
        number.then((given) => shown.set(given, events.tell), end);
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
      const abilities = await bus.ask<string[]>(SERVICE, 'GetCapabilities');
      bus.onSignal(SERVICE, 'ActionInvoked', (number: number, action: string) => {
        if (action === CLICK) shown.get(number)?.('click');
      });
      bus.onSignal(SERVICE, 'NotificationClosed', (number: number) => {
        shown.get(number)?.('close');
        shown.delete(number);
      });
      desk = { bus, abilities };
    },
  };
}

function messageOf(appName: string, options: NoticeOptions, { abilities }: Desk): unknown[] {
  const { title, body, silent, urgency } = options;
  const replaces = 0;
  const icon = '';
  const text = abilities.includes('body-markup') ? body.replaceAll(/[&<>]/g, escapeMark) : body;
  const actions = abilities.includes('actions') ? [CLICK, ''] : [];
  const hints = [
    ['urgency', ['y', urgency === 'critical' ? 2 : 1]],
    ['suppress-sound', ['b', silent]],
  ];
  const asLongAsUsual = -1;
  return [appName, replaces, icon, title, text, actions, hints, asLongAsUsual];
}

const escapeMark = (mark: string) => `&#${mark.charCodeAt(0)};`;
