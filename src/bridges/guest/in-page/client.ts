import { VNC_MODULES, type VncClientUi, type VncSession } from '../../../contracts/bridges/vncClient.ts';
import { lazy } from '../../../foundation/lazy.ts';

/**
 * Gives the module that the page itself uses. Before the markup is read, an import would come ahead of the page's
 * import map.
 */
async function loadModule<Module>(path: string): Promise<Module> {
  if (document.readyState === 'loading')
    await new Promise((resolve) => document.addEventListener('readystatechange', resolve, { once: true }));
  return import(/* @vite-ignore */ new URL(path, location.href).href);
}

export const loadUi = lazy(async () => (await loadModule<{ ui: VncClientUi }>(VNC_MODULES.ui)).ui);

const loadSessionClass = lazy(() => loadModule<{ Session: { prototype: VncSession } }>(VNC_MODULES.session));

/** Wraps a method of every session, the present one included. */
export async function intercept<Name extends keyof VncSession>(
  name: Name,
  fn: (proceed: () => void, session: VncSession, ...args: Parameters<VncSession[Name]>) => void,
): Promise<void> {
  const { prototype } = (await loadSessionClass()).Session;
  const original = prototype[name];
  Reflect.set(prototype, name, function (this: VncSession, ...args: Parameters<VncSession[Name]>) {
    fn(() => Reflect.apply(original, this, args), this, ...args);
  });
}

export const sizeOf = (data: string | ArrayBuffer): number =>
  typeof data === 'string' ? data.length : data.byteLength;
