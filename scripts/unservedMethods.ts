import { mkdtempSync, rmSync } from 'node:fs';
import { registerHooks } from 'node:module';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createRuntimeDouble } from '../src/desktop-runtime/double/runtimeDouble.ts';
import { realClock } from '../src/foundation/clock.ts';
import { readDesktopEnvironment } from '../src/main-core/environment/desktopEnvironment.ts';
import type { HostCore } from '../src/main-core/hostCore.ts';
import { registerAppSchemes } from '../src/main-core/media/appSchemes.ts';

// Prints how many methods of the main edge no area serves; with `--names`, which. The areas are put together as at a
// start, but over a core that mostly does nothing, and the process ends before any of their background work begins.

/** Has every member, and every call of it gives the same again. */
const inert: never = new Proxy(() => {}, {
  get(_, member) {
    if (member === Symbol.toPrimitive) return () => '';
    return member === Symbol.iterator ? () => [].values() : inert;
  },
  apply: () => inert,
}) as never;

// What the build would bundle or generate has no part in the table.
registerHooks({
  resolve: (source, context, next) =>
    source.endsWith('?script') || source.startsWith('virtual:')
      ? { url: 'data:text/javascript,export default ""', shortCircuit: true }
      : next(source, context),
});

const { startHostAreas } = await import('../src/main-app/hostAreas.ts');
const { createMainEdgeHandlers } = await import('../src/main-app/main-edge/createMainEdgeHandlers.ts');

const folder = mkdtempSync(join(tmpdir(), 'unserved-'));
process.on('exit', () => rmSync(folder, { recursive: true, force: true }));
const { runtime } = createRuntimeDouble({ clock: realClock });
registerAppSchemes(runtime.schemes);
const real: Partial<HostCore> = {
  runtime,
  clock: realClock,
  environment: readDesktopEnvironment({}, runtime),
  folders: { userData: folder, dataRoot: folder, pages: folder },
};
const core = new Proxy(real as HostCore, { get: (_, member) => Reflect.get(real, member) ?? inert });

const { notServed } = createMainEdgeHandlers(startHostAreas(core, inert).areas, () => {});
console.log(process.argv.includes('--names') ? notServed.join('\n') : `${notServed.length} methods to serve`);
process.exit(0);
