import type { HostCore } from '../../main-core/hostCore.ts';
import type { Accounts } from '../accounts/startAccounts.ts';
import type { HostArea } from '../hostArea.ts';
import type { LibraryAndMediaArea } from './area.ts';

export interface PagesDeps {
  core: HostCore;
  accounts: Accounts;
  media: LibraryAndMediaArea;
}

/** Canvases, documents, and the Library that lists them. */
export const createPagesArea = (_deps: PagesDeps): HostArea => ({
  name: 'pages',
  handlers: [],
});
