import type { InterfaceDescriptor } from 'dbus-native';
import type { Stop } from '../../../foundation/ports/listeners.ts';

/** An object that a service of the desktop offers, seen from one side. */
export interface BusObject {
  service: string;
  path: string;
  /** The names of calls and signals hold only within it. */
  interface: string;
  /** Asked only if it runs. Otherwise the bus would start it. */
  isOptional?: true;
}

const BUS_NAME = 'org.freedesktop.DBus';
/** The bus itself, which tells who comes and goes. */
export const BUS: BusObject = { service: BUS_NAME, path: '/org/freedesktop/DBus', interface: BUS_NAME };

/** A line to one of the desktop's two message buses. */
export interface DesktopBus {
  /** The signature names the types of the arguments. Rejects when nobody answers. */
  ask<Answer>(object: BusObject, call: string, signature?: string, ...args: unknown[]): Promise<Answer>;
  /** Heard from every object of the service whose path begins with the one given. */
  onSignal(source: BusObject, signal: string, fn: (...facts: never[]) => void): Stop;
  /** Lets others call this object, and read its properties. */
  offer(path: string, description: InterfaceDescriptor, object: object): void;
  /** Tells others of something that has happened to an object of ours. */
  tell(at: Omit<BusObject, 'service'>, signal: string, signature?: string, ...facts: unknown[]): void;
  close(): void;
}

const PATIENCE_MS = 5000;
const DONT_START = 2;

export async function openBus(which: 'session' | 'system', env: NodeJS.ProcessEnv): Promise<DesktopBus> {
  // It takes a tenth of a second to load, which a start has no time for.
  const { createClient, messageType } = await import('dbus-native');
  const bus = createClient({ busAddress: addressOf(which, env) });
  // Whoever waits for an answer hears of it.
  bus.connection.on('error', () => {});
  // The library would print a line for each call, and a system without a bus gets many.
  bus.connection.on('close', () => (bus.connection.message = () => false));

  return {
    async ask({ service: destination, path, interface: from, isOptional }, member, signature, ...body) {
      const call = { destination, path, interface: from, member, flags: isOptional ? DONT_START : 0 };
      // A limit for the whole line would also hold for the library's own greeting, and close the line.
      return bus.invoke(signature ? { ...call, signature, body } : call, { timeout: PATIENCE_MS });
    },
    onSignal({ service, path, interface: from }, member, fn) {
      const rule = `type='signal',sender='${service}',path_namespace='${path}',interface='${from}',member='${member}'`;
      // Without a bus there are no signals, and the first question says so.
      Promise.resolve(bus.addMatch(rule)).catch(() => {});
      const hear = (message: Parameters<typeof bus.connection.message>[0]) => {
        const isMeant =
          message.type === messageType.signal &&
          message.member === member &&
          message.interface === from &&
          message.path?.startsWith(path);
        if (isMeant) (fn as (...facts: unknown[]) => void)(...(message.body ?? []));
      };
      bus.connection.on('message', hear);
      return () => void bus.connection.off('message', hear);
    },
    offer: (path, description, object) => bus.exportInterface(object, path, description),
    tell: ({ path, interface: from }, signal, signature, ...facts) =>
      bus.sendSignal(path, from, signal, signature, facts),
    close: () => void bus.connection.end(),
  };
}

function addressOf(which: 'session' | 'system', env: NodeJS.ProcessEnv): string {
  if (which === 'system') return env.DBUS_SYSTEM_BUS_ADDRESS || 'unix:path=/run/dbus/system_bus_socket';
  return env.DBUS_SESSION_BUS_ADDRESS || `unix:path=${env.XDG_RUNTIME_DIR}/bus`;
}
