import type { CommitMode } from '../../../foundation/resources/cell.ts';
import type { EntrypointErrorEvent } from '../faultReports.ts';
import { createChunkLoader } from './chunkLoader.ts';
import type { EntrypointCatalog } from './entrypointCatalog.ts';
import type { OpenDisposition } from './entrypointHandlers.ts';
import type { EntrypointLink } from './entrypointLink.ts';
import { type ParsedLocation, parseLocationText } from './locationText.ts';
import { normalizeOpenOptions, type OpenOptions } from './openOptions.ts';
import { type BootTraceHooks, createBootTraceHooks } from './renderTracing.ts';
import {
  closeSurface,
  closeUnavailable,
  forgetLink,
  forgetOthers,
  leaveView,
  popSurface,
} from './runtime/closeViews.ts';
import { createEntrypointErrorHandler } from './runtime/entrypointErrors.ts';
import { createEntrypointWork } from './runtime/entrypointWork.ts';
import { createLinkAvailability, idleStacks } from './runtime/linkAvailability.ts';
import {
  type Chunks,
  cancelPending,
  codeReady,
  entrypointOf,
  type NavigationParts,
  type TransitionSwitch,
} from './runtime/navigationParts.ts';
import { createOpenLink } from './runtime/openLink.ts';
import { createHistoryPresenter } from './runtime/presentHistory.ts';
import { createResolveLink } from './runtime/resolveLink.ts';
import { createSurfaceTickets } from './runtime/tickets.ts';
import { readSavedHistory, type SavedNavigation, savedNavigationOf } from './savedNavigation.ts';
import { checkFollowMappers, type FollowMappers } from './state/followKeys.ts';
import { savedHistoryOf } from './state/history.ts';
import { createNavigationStore, type NavigationStore } from './state/navigationStore.ts';
import type { Tilesets, TilesetsDeps } from './tilesets/createTilesets.ts';

export interface NavigationOptions {
  /** What views consult to decide whether they are available, and what their links stand for. */
  readonly deps?: object;
  /** For surfaces that follow another one: gives the key of the content that belongs to what that one shows. */
  readonly follow?: FollowMappers;
  /** Gives the window tabs and split panes, for views that declare a `tileset`: `createTilesets`. */
  createTilesets?(deps: TilesetsDeps): Tilesets;
  openExternal?(url: string, options: { disposition: OpenDisposition }): void;
  onEntrypointError?(event: EntrypointErrorEvent): void;
}

export interface NavigationActions {
  /** Resolves to false when the view can't be shown, or something else was opened in its place. */
  open(link: EntrypointLink, options?: OpenOptions): Promise<boolean>;
  /** Opens what a location text names. */
  navigate(text: string, options?: OpenOptions): ParsedLocation;
  /** Lays a view over those that its surface shows. */
  push(link: EntrypointLink): Promise<boolean>;
  /** Loads a view ahead of time. */
  prepare(link: EntrypointLink): void;
  /** Takes the topmost view away: what lay below it shows again. */
  pop(surface: string): void;
  /** Takes away a view that has closed by itself, if it is still there. A view that is just opening still opens. */
  leave(link: EntrypointLink): void;
  /** Takes all views away, for actions that lead to something behind the surface. */
  close(surface: string): void;
  back(): Promise<boolean>;
  forward(): Promise<boolean>;
  goTo(historyKey: string): Promise<boolean>;
  forget(link: EntrypointLink): void;
  /** Keeps what is shown, and removes every step back or forward that leads elsewhere. */
  forgetOthers(): void;
  closeUnavailable(priority?: CommitMode): void;
  saved(): SavedNavigation;
  /** Returns to where the user was. To be called once, even when nothing was saved. */
  restore(saved: unknown): Promise<boolean>;
}

/** The one object through which a window moves between its views. */
export interface NavigationRuntime {
  readonly catalog: EntrypointCatalog;
  readonly store: NavigationStore;
  readonly navigation: NavigationOptions;
  readonly actions: NavigationActions;
  readonly tilesets: Tilesets | null;
  readonly slots: readonly string[];
  readonly chunks: Chunks;
  readonly trace: BootTraceHooks;
  readonly transitions: TransitionSwitch;
  onEntrypointError(event: EntrypointErrorEvent): void;
  readonly [Symbol.toStringTag]: string;
  dispose(): void;
}

export function createNavigationRuntime(
  catalog: EntrypointCatalog,
  navigation: NavigationOptions = {},
  now?: () => number,
): NavigationRuntime {
  const { deps = {}, follow = {}, openExternal = () => {} } = navigation;
  const { surfaces } = catalog;
  checkFollowMappers(surfaces, follow);
  const trace = createBootTraceHooks(catalog, now);
  const onEntrypointError = createEntrypointErrorHandler(catalog, (event) => {
    const { entrypointId, surface, phase, source = null } = event;
    trace.measures.record({
      startMs: trace.measures.now(),
      durationMs: 0,
      detail: { kind: 'entrypoint-error', entrypointId, surface, phase, source },
    });
    navigation.onEntrypointError?.(event);
  });
  const isAvailable = createLinkAvailability({ catalog, deps, measures: trace.measures, onEntrypointError });
  const store = createNavigationStore({
    surfaces,
    follow,
    idle: idleStacks(catalog, isAvailable),
    measures: trace.measures,
  });
  const tickets = createSurfaceTickets();
  const work = createEntrypointWork({ measures: trace.measures, onEntrypointError });
  const chunks = {
    views: createChunkLoader('view', trace.measures),
    layouts: createChunkLoader('layout', trace.measures),
  };
  const tilesets =
    navigation.createTilesets?.({
      catalog,
      store,
      work,
      isAvailable,
      async codeReady(link) {
        cancelPending(parts, link.surface);
        const ticket = tickets.take(link.surface);
        await codeReady(parts, link);
        return ticket.isCurrent();
      },
      openRoute: (link, history) => void openLink(link, { history }),
      open: (link) => void openLink(link),
      onLoadRejected: ({ entrypointId, surface }, error) =>
        onEntrypointError({ entrypointId, surface, phase: 'preload', error, source: 'loader' }),
    }) ?? null;
  const parts: NavigationParts = {
    catalog,
    store,
    tickets,
    work,
    chunks,
    tilesets,
    isAvailable,
    onEntrypointError,
    transitions: { isOn: true },
  };
  const presenter = createHistoryPresenter(parts, (link) => void openLink(link));
  const openLink = createOpenLink(parts, presenter.takeOver);
  const resolveLink = createResolveLink(parts, { deps, openExternal });

  const actions: NavigationActions = {
    async open(link, given) {
      const options = normalizeOpenOptions(given);
      const target = await resolveLink(link, options.disposition);
      if (!target) return false;
      const asTab = tilesets && (await tilesets.openTab(target, options));
      return asTab ?? openLink(target, options.history ? { history: options.history } : {});
    },
    navigate(text, options) {
      const parsed = parseLocationText(catalog, text);
      if (parsed.ok) void actions.open(parsed.link, options);
      return parsed;
    },
    push: (link) => openLink(link, { kind: 'push' }),
    prepare(link) {
      const entrypoint = entrypointOf(parts, link);
      if (!entrypoint || !isAvailable(link, 'prepare')) return;
      void codeReady(parts, link);
      work.preload(entrypoint, link, { signal: new AbortController().signal, cause: 'prepare', ticket: 0 });
    },
    pop: (surface) => popSurface(parts, presenter, surface),
    leave: (link) => leaveView(parts, link),
    close: (surface) => closeSurface(parts, presenter, surface),
    back: () => presenter.step(-1),
    forward: () => presenter.step(1),
    goTo: presenter.goTo,
    forget: (link) => forgetLink(parts, presenter, link),
    forgetOthers: () => forgetOthers(parts, presenter),
    closeUnavailable: (priority) => closeUnavailable(parts, presenter, priority),
    saved() {
      const history = savedHistoryOf(store.getCanonicalSnapshot(), { withFollow: true });
      return savedNavigationOf(history, tilesets?.saved());
    },
    restore(saved) {
      tilesets?.restore((saved as Partial<SavedNavigation> | null | undefined)?.tilesets);
      const { history, follow } = readSavedHistory(catalog, saved);
      return presenter.present(presenter.pruned(history), ({ entries, index }) =>
        store.dispatch({ kind: 'install-history', entries, target: index, follow }),
      );
    },
  };
  tilesets?.start();

  return {
    catalog,
    store,
    navigation,
    actions,
    tilesets,
    slots: Object.keys(surfaces.kinds),
    chunks,
    trace,
    transitions: parts.transitions,
    onEntrypointError,
    [Symbol.toStringTag]: 'navigation-runtime',
    dispose: () => tilesets?.dispose(),
  };
}
