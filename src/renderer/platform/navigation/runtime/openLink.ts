import type { HistoryMode, LoaderOutcome, Redirect } from '../entrypointHandlers.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type { History } from '../state/navigationState.ts';
import { cancelPending, codeReady, entrypointOf, type NavigationParts } from './navigationParts.ts';
import { REDIRECT_LIMIT, RedirectLimitError } from './redirects.ts';
import type { Ticket } from './tickets.ts';

export interface OpenLinkOptions {
  /** `push` lays the view over those that the surface shows. */
  readonly kind?: 'open' | 'push';
  readonly history?: HistoryMode;
  /** How many redirects led here. */
  readonly depth?: number;
}

/** Puts a view on its surface once it is ready. Until then the surface keeps what it shows. */
export type OpenLink = (link: EntrypointLink, options?: OpenLinkOptions) => Promise<boolean>;

export function createOpenLink(
  parts: NavigationParts,
  /** Ends a walk through the history that is still under way, and tells where it was going. */
  takeOverHistory: () => History | undefined,
): OpenLink {
  const { store, tickets, work, tilesets, isAvailable, onEntrypointError } = parts;

  const commit = (link: EntrypointLink, ticket: Ticket, { kind, history }: Required<OpenLinkOptions>) => {
    if (!ticket.isCurrent()) return false;
    if (!isAvailable(link)) {
      cancelPending(parts, link.surface);
      return false;
    }
    const from = takeOverHistory();
    store.dispatch({ kind, link, history, ...(from && { from }) }, 'transition');
    tilesets?.closeGoneKeyedRows();
    return true;
  };

  const openLink: OpenLink = async (link, { kind = 'open', history = 'push', depth = 0 } = {}) => {
    const { surface, entrypointId } = link;
    const entrypoint = entrypointOf(parts, link);
    if (!entrypoint || !isAvailable(link)) return false;
    const ticket = tickets.take(surface);
    const context = { signal: ticket.signal, cause: 'open' as const, ticket: ticket.number };
    const loading = entrypoint.loader && work.load(entrypoint, link, context);
    work.preload(entrypoint, link, context);
    const pending = { link, ticket: ticket.number, resolving: false };
    store.dispatch({ kind: 'open-pending', surface, pending });

    const [outcome] = await Promise.all([
      loading ?? ({ kind: 'value' } satisfies LoaderOutcome),
      codeReady(parts, link),
    ]);
    if (!ticket.isCurrent()) return false;
    if (outcome.kind === 'value') return commit(link, ticket, { kind, history, depth });
    cancelPending(parts, surface);
    const fail = (error: unknown) => {
      onEntrypointError({ entrypointId, surface, phase: 'preload', error, source: 'loader' });
      return false;
    };
    if (outcome.kind === 'rejected') return fail(outcome.reason);
    if (depth + 1 >= REDIRECT_LIMIT) return fail(new RedirectLimitError());
    return follow(outcome.redirect, { kind, history, depth: depth + 1 });
  };

  const follow = ({ link, history }: Redirect, options: Required<OpenLinkOptions>) => {
    const isStack = parts.catalog.surfaces.kinds[link.surface] === 'stack';
    return openLink(link, {
      kind: options.kind === 'push' && isStack ? 'push' : 'open',
      history: history === 'push' ? history : options.history,
      depth: options.depth,
    });
  };
  return openLink;
}
