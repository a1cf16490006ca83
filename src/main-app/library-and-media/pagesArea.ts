import type { HostCore } from '../../main-core/hostCore.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { HostArea } from '../hostArea.ts';
import type { LibraryAndMediaArea } from './area.ts';
import { startCanvases } from './canvases/startCanvases.ts';
import { startDocuments } from './documents/startDocuments.ts';
import { startLibrary } from './library/startLibrary.ts';

export interface PagesDeps {
  core: HostCore;
  accounts: Accounts;
  media: LibraryAndMediaArea;
}

/** Canvases, documents, and the Library that lists them. */
export function createPagesArea({ core, accounts }: PagesDeps): HostArea {
  const canvases = startCanvases(core, accounts);
  const documents = startDocuments({ core, access: accounts.access });
  const library = startLibrary({ core, access: accounts.access, readOwnStoreId: canvases.ownStore.readId });
  const forget = () => {
    canvases.forget();
    documents.forget();
    library.forget();
  };
  return {
    name: 'pages',
    handlers: [canvases.handlers, documents.handlers, library.handlers],
    noteAccountDeparted: forget,
    noteTeamChanged: forget,
  };
}
