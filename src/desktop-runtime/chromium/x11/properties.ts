import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { XConnection } from './connection.ts';
import { hearWindow } from './hearWindow.ts';
import { readWords, request, words } from './packets.ts';

/** Programs and window managers tell each other about windows in named properties of these. */
export interface XProperties {
  /** Empty when the window has no such property. */
  read(window: number, name: string): Promise<number[]>;
  readText(window: number, name: string): Promise<string>;
  /** Whether a property that lists names has this one. */
  lists(window: number, name: string, value: string): Promise<boolean>;
  write(window: number, name: string, type: string, values: readonly (number | string)[]): Promise<void>;
  /** For thousands of numbers, such as a picture's pixels. */
  writeWords(window: number, name: string, type: string, data: Buffer): Promise<void>;
  writeText(window: number, name: string, text: string, type?: 'STRING' | 'UTF8_STRING'): Promise<void>;
  /** The window of the program that has taken this role, such as the one that tells of the desktop's settings. */
  holderOf(role: string): Promise<number | null>;
  /** For a window whose property events were asked for. */
  onChanged(window: number, name: string, fn: () => void): Stop;
  /** Without a window manager nobody hears of it. */
  askWindowManager(window: number, name: string, values: readonly (number | string)[]): Promise<void>;
  /** To all programs that follow the screen's properties, in as many messages as the text takes. */
  broadcast(name: string, text: string): Promise<void>;
}

const SEND_EVENT = 25;
const INTERN_ATOM = 16;
const CHANGE_PROPERTY = 18;
const GET_PROPERTY = 20;
const GET_SELECTION_OWNER = 23;
const PROPERTY_NOTIFY = 28;
const CLIENT_MESSAGE = 33;
/** The events that a window manager listens for on the screen. */
const MANAGER_EVENTS = 0x18_0000;
const PROPERTY_EVENTS = 0x40_0000;
const BYTES_PER_MESSAGE = 20;
const LONGEST_PROPERTY = 64 * 1024;

export function createProperties(connection: XConnection): XProperties {
  const { root, tell, ask } = connection;
  const atoms = new Map<string, Promise<number>>();

  /** The server has a number for each name. */
  const atomOf = (name: string) => {
    const known = atoms.get(name);
    if (known) return known;
    const asked = ask(request(INTERN_ATOM, 0, name.length, Buffer.from(name))).then((reply) =>
      reply.readUInt32LE(8),
    );
    atoms.set(name, asked);
    return asked;
  };
  const numbersOf = (values: readonly (number | string)[]) =>
    Promise.all(values.map(async (value) => (typeof value === 'string' ? atomOf(value) : value)));

  const readData = async (window: number, name: string) => {
    const reply = await ask(request(GET_PROPERTY, 0, window, await atomOf(name), 0, 0, LONGEST_PROPERTY));
    const itemBytes = reply[1]! / 8;
    return reply.subarray(32, 32 + reply.readUInt32LE(16) * itemBytes);
  };

  const read: XProperties['read'] = async (window, name) => readWords(await readData(window, name));

  return {
    read,
    readText: async (window, name) => String(await readData(window, name)),
    lists: async (window, name, value) => (await read(window, name)).includes(await atomOf(value)),
    async write(window, name, type, values) {
      const [property, kind, ...numbers] = await numbersOf([name, type, ...values]);
      tell(request(CHANGE_PROPERTY, 0, window, property!, kind!, 32, numbers.length, words(...numbers)));
    },
    async writeWords(window, name, type, data) {
      const [property, kind] = await numbersOf([name, type]);
      tell(request(CHANGE_PROPERTY, 0, window, property!, kind!, 32, data.length / 4, data));
    },
    async writeText(window, name, text, type = 'STRING') {
      const [property, kind] = await numbersOf([name, type]);
      const data = Buffer.from(text, type === 'STRING' ? 'latin1' : 'utf8');
      tell(request(CHANGE_PROPERTY, 0, window, property!, kind!, 8, data.length, data));
    },
    async holderOf(role) {
      const reply = await ask(request(GET_SELECTION_OWNER, 0, await atomOf(role)));
      return reply.readUInt32LE(8) || null;
    },
    onChanged: (window, name, fn) =>
      hearWindow(connection, window, (event) => {
        if (event[0] !== PROPERTY_NOTIFY || event.readUInt32LE(4) !== window) return;
        atomOf(name).then(
          (atom) => atom === event.readUInt32LE(8) && fn(),
          () => {},
        );
      }),
    async askWindowManager(window, name, values) {
      const [message, ...data] = await numbersOf([name, ...values, 0, 0, 0, 0, 0]);
      const event = words(CLIENT_MESSAGE | (32 << 8), window, message!, ...data.slice(0, 5));
      tell(request(SEND_EVENT, 0, root, MANAGER_EVENTS, event));
    },
    async broadcast(name, text) {
      const [first, further] = await numbersOf([`${name}_BEGIN`, name]);
      const data = Buffer.from(`${text}\0`);
      const sender = connection.newId();
      for (let at = 0; at < data.length; at += BYTES_PER_MESSAGE) {
        const head = words(CLIENT_MESSAGE | (8 << 8), sender, at === 0 ? first! : further!);
        const event = Buffer.concat([head, data.subarray(at, at + BYTES_PER_MESSAGE)], 32);
        tell(request(SEND_EVENT, 0, root, PROPERTY_EVENTS, event));
      }
    },
  };
}
