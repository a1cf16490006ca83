import { type Clock, realClock } from '../../../foundation/clock.ts';
import { registerForInspection } from '../../../foundation/resources/inspection.ts';
import { reportOutcome } from '../errorReports.ts';
import type { DiscoveredModule } from './catalog/declarationFiles.ts';
import {
  createNavigationRuntime,
  type NavigationOptions,
  type NavigationRuntime,
} from './createNavigationRuntime.ts';
import { buildEntrypointCatalog, type CatalogOptions, type EntrypointCatalog } from './entrypointCatalog.ts';
import { locationTextOf } from './entrypointLink.ts';
import { composeRenderTracing, type RenderTracer, type RenderTracingOptions } from './renderTracing.ts';

export interface NavigationAppOptions extends CatalogOptions {
  readonly navigation?: NavigationOptions;
  readonly links?: Pick<NavigationOptions, 'openExternal'>;
  readonly clock?: Clock;
  readonly tracing?: RenderTracingOptions;
  readonly stores?: object;
}

export interface NavigationApp {
  readonly catalog: EntrypointCatalog;
  readonly runtime: NavigationRuntime;
  /** Null when this page isn't traced. */
  readonly tracing: Promise<RenderTracer | null>;
  readonly stores?: object;
  readonly links?: Pick<NavigationOptions, 'openExternal'>;
}

/** Makes a window's navigation from what the features declare. */
export function createNavigationApp(
  modules: readonly DiscoveredModule[],
  options: NavigationAppOptions = {},
): NavigationApp {
  const { navigation = {}, links, clock = realClock, stores } = options;
  const catalog = buildEntrypointCatalog(modules, options);
  const openExternal = navigation.openExternal ?? links?.openExternal;
  const runtime = createNavigationRuntime(
    catalog,
    { ...navigation, ...(openExternal && { openExternal }) },
    clock.monotonicNow,
  );
  const tracing = composeRenderTracing(runtime, options.tracing);
  reportOutcome('render-tracing', tracing);
  const app = Object.freeze({
    catalog,
    runtime,
    tracing,
    ...(stores && { stores }),
    ...(links && { links }),
  });
  registerForInspection(app, {
    kind: 'app',
    app,
    openLocation(text: unknown) {
      const parsed = runtime.actions.navigate(text as string);
      return parsed.ok ? { ok: true, text: parsed.text } : parsed;
    },
    currentLocation: () =>
      Object.fromEntries(
        Object.entries(runtime.store.getCanonicalSnapshot().surfaces).map(([name, { committed }]) => [
          name,
          committed.map(locationTextOf),
        ]),
      ),
  });
  return app;
}
