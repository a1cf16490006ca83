import type { RpcValidator } from '../../../foundation/validate/rpcValidator.ts';
import { canonicalJson } from './canonicalJson.ts';
import type { TilesetOption } from './catalog/tilesetOption.ts';
import type { LoaderOutcome, ResolveContext, ResolveOutcome, RunContext } from './entrypointHandlers.ts';
import { type EntrypointLink, locationTextOf } from './entrypointLink.ts';

export interface EntrypointOptions<Params = unknown> {
  /** Instead of the id that follows from the folder. */
  readonly id?: string;
  /** The surface shows this view when nothing else is open there. */
  readonly index?: boolean;
  /** Whether the view can be opened now. `deps` is what the window gave to its navigation. */
  availability?(deps: object): boolean;
  /** Links whose parameters it refuses don't open. */
  readonly params?: RpcValidator<Params>;
  /** Warms up what the view will need. Nobody waits for it. */
  preload?(link: EntrypointLink<Params>, context: RunContext): unknown;
  /** Decides, before anything is opened, what the link stands for now. */
  resolve?(link: EntrypointLink<Params>, context: ResolveContext): ResolveOutcome | Promise<ResolveOutcome>;
  /** Fills the stores that the view can't do without. The view opens when that is done. */
  loader?(
    link: EntrypointLink<Params>,
    context: RunContext,
  ): LoaderOutcome | undefined | void | Promise<LoaderOutcome | undefined | void>;
  readonly tileset?: TilesetOption | null;
  /** One view serves all its links, and follows their parameters. Otherwise each link makes a view of its own. */
  readonly followsParams?: boolean;
  /** `home` leaves the home view in sight beside the view. Otherwise the view takes the whole window. */
  readonly viewBoundary?: 'window' | 'home';
}

export interface EntrypointDeclaration<Params = unknown> extends EntrypointOptions<Params> {
  readonly kind: 'entrypoint';
  link(params?: Params): EntrypointLink<Params>;
  /** The link's location text. */
  uri(params?: Params): string;
  /** Whether this declaration made the value. */
  is(value: unknown): value is EntrypointLink<Params>;
}

export interface EntrypointIdentity {
  readonly id: string;
  readonly surface: string;
}

/** Thrown when code asks for a link that can't exist. */
class EntrypointLinkError extends Error {
  override readonly name = 'EntrypointLinkError';
}

/** Null until a catalog has found the declaration. */
const identities = new WeakMap<object, EntrypointIdentity | null>();
const makers = new WeakMap<object, object>();

/** The default export of an `entrypoint.ts`. */
export function declareEntrypoint<Params = undefined>(
  options: EntrypointOptions<Params> = {},
): EntrypointDeclaration<Params> {
  const declaration: EntrypointDeclaration<Params> = Object.freeze({
    ...options,
    kind: 'entrypoint' as const,
    link(params?: Params) {
      const identity = identities.get(declaration);
      if (!identity) throw new EntrypointLinkError('this entrypoint is in no catalog yet');
      const { surface, id: entrypointId } = identity;
      const canonical = params === undefined ? undefined : canonicalJson(params);
      if (canonical === null)
        throw new EntrypointLinkError(`parameters of "${entrypointId}" must be plain data`);
      const value = canonical?.value as Params | undefined;
      const link = Object.freeze({
        surface,
        entrypointId,
        ...(value !== undefined && { params: value }),
      });
      makers.set(link, declaration);
      return link;
    },
    uri(params?: Params) {
      const link = declaration.link(params);
      const text = locationTextOf(link);
      if (text === null)
        throw new EntrypointLinkError(`a link to "${link.entrypointId}" is too long for a text`);
      return text;
    },
    is: (value: unknown): value is EntrypointLink<Params> =>
      typeof value === 'object' && value !== null && makers.get(value) === declaration,
  });
  identities.set(declaration, null);
  return declaration;
}

export const isEntrypointDeclaration = (value: unknown): value is EntrypointDeclaration =>
  typeof value === 'object' && value !== null && identities.has(value);

export const identityOf = (declaration: EntrypointDeclaration): EntrypointIdentity | null =>
  identities.get(declaration) ?? null;

/** From now on the declaration makes links. */
export function bindEntrypoint(declaration: EntrypointDeclaration, identity: EntrypointIdentity): void {
  identities.set(declaration, identity);
}
