import type { PageSetup } from './messages.ts';
import { openDoor } from './worldDoor.ts';

/** Runs in the page's own world, before any script of the page. */
declare const pageSetup: PageSetup;

openDoor(pageSetup.door, 'page').lend((name: string, api: object) => {
  Object.defineProperty(globalThis, name, { value: freeze(api), enumerable: true });
});

function freeze<T>(value: T): T {
  if (typeof value === 'object' && value !== null) Object.values(Object.freeze(value)).forEach(freeze);
  return value;
}
