import type { Channels } from '../../desktop-runtime/contract/channels.ts';
import type { Page } from '../../desktop-runtime/contract/pages.ts';
import type { Value } from '../../foundation/ports/value.ts';
import { edgeChannels } from '../../foundation/edge/declaration.ts';
import type { HostEvents } from '../../contracts/host/mainEdgeEvents.ts';
import type { TrustedPages } from './trustedPages.ts';

/** Tells every page of the app, also while its calls aren't served yet. */
export type EmitToPages = <Event extends keyof HostEvents>(event: Event, payload: HostEvents[Event]) => void;

export interface PageEvents {
  emitToPages: EmitToPages;
  /** For what concerns one window alone. */
  emitToPage<Event extends keyof HostEvents>(page: Page, event: Event, payload: HostEvents[Event]): void;
}

/** Uses only the edge's name: its declaration would bring all its validators into the first stage. */
const { event: channelOf } = edgeChannels('main');

export const createPageEvents = (
  pages: Pick<TrustedPages, 'broadcast'>,
  channels: Pick<Channels, 'tell'>,
): PageEvents => ({
  emitToPages: (event, payload) => pages.broadcast(channelOf(event), payload as Value),
  emitToPage: (page, event, payload) => channels.tell(page, channelOf(event), payload as Value),
});
