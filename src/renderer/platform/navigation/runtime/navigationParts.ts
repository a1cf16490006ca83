import type { EntrypointErrorEvent } from '../../faultReports.ts';
import type { Entrypoint } from '../catalog/entrypoint.ts';
import { type EntrypointCatalog, resolveEntrypointChain } from '../entrypointCatalog.ts';
import type { EntrypointLink } from '../entrypointLink.ts';
import type { ChunkLoader } from '../chunkLoader.ts';
import type { NavigationStore } from '../state/navigationStore.ts';
import type { Tilesets } from '../tilesets/createTilesets.ts';
import type { EntrypointWork } from './entrypointWork.ts';
import type { IsAvailable } from './linkAvailability.ts';
import type { SurfaceTickets } from './tickets.ts';

export interface Chunks {
  readonly views: ChunkLoader;
  readonly layouts: ChunkLoader;
}

/** While it is off, views that can't be shown any more close at once, whatever the screen is busy with. */
export interface TransitionSwitch {
  isOn: boolean;
}

/** What the operations of a window's navigation share. */
export interface NavigationParts {
  readonly catalog: EntrypointCatalog;
  readonly store: NavigationStore;
  readonly tickets: SurfaceTickets;
  readonly work: EntrypointWork;
  readonly chunks: Chunks;
  readonly tilesets: Tilesets | null;
  readonly isAvailable: IsAvailable;
  readonly transitions: TransitionSwitch;
  onEntrypointError(event: EntrypointErrorEvent): void;
}

export const entrypointOf = (
  { catalog }: Pick<NavigationParts, 'catalog'>,
  link: EntrypointLink,
): Entrypoint | undefined => catalog.entrypointsById[link.entrypointId];

/** The code of a view and of the layouts around it. Also resolves when some of it can't be loaded. */
export async function codeReady(
  { catalog, chunks }: Pick<NavigationParts, 'catalog' | 'chunks'>,
  link: EntrypointLink,
): Promise<void> {
  const chain = resolveEntrypointChain(catalog, link);
  const own = chain.at(-1)!;
  await Promise.all([
    chunks.views.current(own.id, own.view).settled,
    ...chain.map(({ id, layout }) => layout && chunks.layouts.current(id, layout).settled),
  ]);
}

export function cancelPending({ store, tickets }: NavigationParts, surface: string): void {
  tickets.cancel(surface);
  store.dispatch({ kind: 'cancel-pending', surface });
}
