import type { Value } from '../../desktop-runtime/contract/values.ts';
import { edgeChannels } from '../../foundation/edge/declaration.ts';
import type { HostEvents } from '../../main-app/contract/mainEdgeEvents.ts';
import type { TrustedPages } from './trustedPages.ts';

/** Tells every page of the app, also while its calls aren't served yet. */
export type EmitToPages = <Event extends keyof HostEvents>(event: Event, payload: HostEvents[Event]) => void;

/** By its name alone: the declaration of the edge would bring all its validators into the first stage. */
const channels = edgeChannels('main');

export const createPageEvents =
  (pages: Pick<TrustedPages, 'broadcast'>): EmitToPages =>
  (event, payload) =>
    pages.broadcast(channels.event(event), payload as Value);
