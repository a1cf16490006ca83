import type { EntrypointLink } from './entrypointLink.ts';

/** Whether going there is a step that the user can take back. */
export type HistoryMode = 'push' | 'replace';

/** `here` lets the view take its usual place, `side` a pane beside the focused one, `new-pane` any new pane. */
export type OpenDisposition = 'here' | 'side' | 'new-pane';

export interface RunContext {
  /** Aborted when another link was opened instead, or nobody waits any more. */
  readonly signal: AbortSignal;
  readonly cause: 'open' | 'restore' | 'prepare';
  readonly ticket: number;
}

export interface Redirect {
  readonly link: EntrypointLink;
  readonly history?: HistoryMode;
}

export type LoaderOutcome =
  | { readonly kind: 'value' }
  | { readonly kind: 'redirect'; readonly redirect: Redirect }
  | { readonly kind: 'rejected'; readonly reason: unknown };

export interface ResolveContext<Deps extends object = object> {
  readonly signal: AbortSignal;
  /** What the window gave to its navigation. */
  readonly deps: Deps;
  readonly disposition: OpenDisposition;
}

/** Undefined opens the link as it is. */
export type ResolveOutcome =
  Redirect | { readonly url: string } | { readonly handled: true } | undefined | void;
