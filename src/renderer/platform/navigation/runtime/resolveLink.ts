import type { OpenDisposition, ResolveOutcome } from '../entrypointHandlers.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import { cancelPending, entrypointOf, type NavigationParts } from './navigationParts.ts';
import { REDIRECT_LIMIT, RedirectLimitError } from './redirects.ts';

export interface ResolveLinkDeps {
  readonly deps: object;
  openExternal(url: string, options: { disposition: OpenDisposition }): void;
}

/** Finds out what a link stands for now. Null when there is nothing left to open. */
export type ResolveLink = (
  link: EntrypointLink,
  disposition?: OpenDisposition,
) => Promise<EntrypointLink | null>;

export function createResolveLink(
  parts: NavigationParts,
  { deps, openExternal }: ResolveLinkDeps,
): ResolveLink {
  const { store, tickets, isAvailable, onEntrypointError } = parts;

  const resolveLink = async (
    link: EntrypointLink,
    disposition: OpenDisposition,
    depth: number,
  ): Promise<EntrypointLink | null> => {
    const { surface, entrypointId } = link;
    const entrypoint = entrypointOf(parts, link);
    if (!entrypoint?.resolve) return link;
    if (!isAvailable(link)) return null;
    const ticket = tickets.take(surface);
    const fail = (error: unknown) => {
      if (!ticket.isCurrent()) return null;
      cancelPending(parts, surface);
      onEntrypointError({ entrypointId, surface, phase: 'preload', error, source: 'resolve' });
      return null;
    };

    let outcome: ResolveOutcome;
    try {
      const result = entrypoint.resolve(link, { signal: ticket.signal, deps, disposition });
      if (result instanceof Promise) {
        const pending = { link, ticket: ticket.number, resolving: true };
        store.dispatch({ kind: 'open-pending', surface, pending });
      }
      outcome = await result;
    } catch (error) {
      return fail(error);
    }
    if (!ticket.isCurrent()) return null;
    cancelPending(parts, surface);
    if (!outcome) return link;
    if ('url' in outcome) {
      openExternal(outcome.url, { disposition });
      return null;
    }
    if ('handled' in outcome) return null;
    if (!('link' in outcome))
      return reportUnknown(() => new TypeError(`resolve of "${entrypointId}" returned an unknown outcome`));
    if (depth + 1 >= REDIRECT_LIMIT) return reportUnknown(() => new RedirectLimitError());
    return isAvailable(outcome.link) ? resolveLink(outcome.link, disposition, depth + 1) : null;

    function reportUnknown(errorOf: () => Error): null {
      onEntrypointError({ entrypointId, surface, phase: 'preload', error: errorOf(), source: 'resolve' });
      return null;
    }
  };
  return (link, disposition = 'here') => resolveLink(link, disposition, 0);
}
