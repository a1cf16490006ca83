import type { HostCore } from '../../main-core/hostCore.ts';
import { MEDIA_SCHEME } from '../../main-core/windows/appSchemes.ts';
import { createRemoteMediaCache } from './served-media/backendMedia.ts';
import { backendAccessForSlot } from '../accounts/backend/accountClients.ts';
import { resolveBackendAuth } from '../accounts/backend/authResolution.ts';
import type { BackendAccess } from '../accounts/backend/backendAccess.ts';
import { backendRequestHeaders, encodeHeaderValues } from '../accounts/backend/requestHeaders.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { HostArea } from '../hostArea.ts';
import { type BoundMediaGate, createAccountMediaGate } from './served-media/accountMediaGate.ts';
import { saveDiagramHandlers } from './saved-media/saveDiagramHandlers.ts';
import { createMediaScheme, type MediaSchemeParts } from './served-media/mediaScheme.ts';

export interface LibraryAndMediaArea extends HostArea, Pick<BoundMediaGate, 'mediaTokenFor'> {
  gate: BoundMediaGate;
  /** Lets the media scheme reach further sources. */
  addRoads(roads: MediaSchemeParts['sources']): void;
  /** Headers of the account for which media are served. */
  readBackendHeaders(): Promise<HeadersInit>;
  /** Nothing of the account that has left is kept, or served to the next one. */
  noteAccountDeparted(): void;
}

export interface LibraryAndMediaDeps {
  core: { runtime: Pick<HostCore['runtime'], 'schemes' | 'life'> };
  accounts: { access: BackendAccess; tracker: Pick<Accounts['tracker'], 'follow'> };
}

/** What the pages show besides text. */
export function createLibraryAndMediaArea({ core, accounts }: LibraryAndMediaDeps): LibraryAndMediaArea {
  const { access, tracker } = accounts;
  const { backend, fetch } = access;
  const gate = createAccountMediaGate();
  const readBackendHeaders = async () => {
    const slot = gate.slot();
    const source = slot === null ? access : backendAccessForSlot(access, slot);
    const [auth, machineId] = await Promise.all([resolveBackendAuth(source), access.getMachineId()]);
    return encodeHeaderValues(backendRequestHeaders({ backend, auth, machineId, ghostMode: 'true' }));
  };
  const backendMedia = createRemoteMediaCache({ backendUrl: backend.backendUrl, readBackendHeaders, fetch });
  const sources = { backend: [backendMedia.serve] };

  tracker.follow((account) => gate.adopt(account?.slot ?? null));
  core.runtime.schemes.serve(MEDIA_SCHEME, createMediaScheme({ sources, gate }));
  return {
    name: 'library-and-media',
    handlers: [saveDiagramHandlers(() => core.runtime.life.folder('downloads'))],
    gate,
    addRoads: (roads) => void Object.assign(sources, roads),
    readBackendHeaders,
    mediaTokenFor: gate.mediaTokenFor,
    noteAccountDeparted() {
      gate.depart();
      backendMedia.clear();
    },
    noteTeamChanged: null,
  };
}
