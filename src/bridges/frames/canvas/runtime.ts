import type { Handle } from '../../../foundation/clock.ts';
import type { CanvasRuntimeOptions } from '../../../foundation/frames/canvasFrame.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { keepFocusInPage } from '../keepFocusInPage.ts';
import { serveDesign } from './design.ts';
import { serveFind } from './find.ts';
import { passOnHostShortcuts } from './hostShortcuts.ts';
import { loadRuntimes } from './mount.ts';
import { hear, tell } from './talk.ts';
import { reportTouches } from './touches.ts';

/** Runs in a canvas before its own code, and gives that code `TambCanvas`, by which it speaks with the app. */
declare const options: CanvasRuntimeOptions;

const { theme, layout, widgetId, runtimes, assets, mayRunRoutines, mayRunConnectorTools } = options;

reportTouches();
keepFocusInPage();
serveFind();
passOnHostShortcuts();
serveDesign();

addEventListener('click', (event) => {
  const link = event.composedPath().find((node) => node instanceof HTMLAnchorElement);
  if (!link?.href || link.getAttribute('href')?.startsWith('#')) return;
  // The frame itself can't navigate.
  event.preventDefault();
  tell('open-link', { url: link.href });
});

const files = new Map<string, PromiseWithResolvers<string>>();
hear('asset', ({ assets: given }) => {
  for (const [name, file] of Object.entries(
    given as Record<string, { bytes: Uint8Array<ArrayBuffer>; type: string } | null>,
  ))
    if (file) files.get(name)?.resolve(URL.createObjectURL(new Blob([file.bytes], { type: file.type })));
    else {
      files.get(name)?.reject(new Error(`There is no file "${name}"`));
      files.delete(name);
    }
});
function readAsset(name: string): Promise<string> {
  const known = files.get(name);
  if (known) return known.promise;
  const file = Promise.withResolvers<string>();
  files.set(name, file);
  tell('asset-request', { name });
  return file.promise;
}

// A new version of the canvas begins where the user was in the one before. Its pictures come a little later, and the user
// may have gone on by then.
hear('place', ({ topPx }) => {
  let timer: Handle | undefined;
  const observer = new ResizeObserver(() => {
    scrollTo({ top: topPx as number, behavior: 'instant' });
    // In a hidden window, this only runs once the window shows.
    timer ??= createDelayPolicy({ name: 'canvas-place', delayMs: 1000 }).arm(letGo);
  });
  observer.observe(document.body);
  const letGo = () => observer.disconnect();
  for (const sign of ['wheel', 'pointerdown', 'keydown'])
    addEventListener(sign, letGo, { capture: true, passive: true, once: true });
});

const dataListeners = new Set<(values: unknown) => void>();
hear('data', ({ values }) => dataListeners.forEach((fn) => fn(values)));

const TambCanvas = Object.freeze({
  theme,
  layout,
  widgetId,
  data: JSON.parse(options.data) as unknown,
  assets,
  /** Gives an address from which pictures and films can load the file. */
  asset: readAsset,
  /** Asks for new answers of these data sources. They come to `onData`. */
  refresh: (sources: readonly string[]) => tell('refresh-sources', { sources }),
  onData(fn: (values: unknown) => void) {
    dataListeners.add(fn);
    return () => dataListeners.delete(fn);
  },
  // Both need a press of the user's.
  ...(mayRunRoutines && { runRoutine: (routine: object) => tell('run-routine', routine) }),
  ...(mayRunConnectorTools && { runConnectorTool: (call: object) => tell('run-connector-tool', call) }),
});

/** Called once the canvas has drawn itself, or has failed to. */
function noteMounted(error?: unknown): void {
  if (error) console.error(error);
  const hasFailed = error !== undefined && !document.querySelector('#root')?.hasChildNodes();
  tell(hasFailed ? 'failed' : 'mounted', hasFailed ? { reason: 'broken' } : {});
}
// A script that can't be parsed never runs, so it can't call `noteMounted` itself.
addEventListener('error', ({ error }) => error instanceof SyntaxError && noteMounted(error));

Object.defineProperties(globalThis, {
  TambCanvas: { value: TambCanvas },
  __tambCanvasBeforeMount: { value: loadRuntimes(runtimes) },
  __tambCanvasMounted: { value: noteMounted },
});
