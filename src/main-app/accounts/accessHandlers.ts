import type { AccountAccess } from '../contract/accountAccess.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccessReader } from './accessReader.ts';
import type { SignedInAccount } from './signedInAccount.ts';

const terms = () => import('./readings/terms.ts');

export interface AccessHandlerDeps {
  account: SignedInAccount;
  accessReader: AccessReader;
  /** Hears what the account may do, since its box goes by that too. */
  noteAccess(access: AccountAccess): void;
}

export function accessHandlers({ account, accessReader, noteAccess }: AccessHandlerDeps) {
  const noted = async (reading: Promise<AccountAccess>) => {
    const access = await reading;
    noteAccess(access);
    return access;
  };
  return {
    getTambAccess: () => noted(accessReader.read()),
    getTambAccessFresh: () => noted(accessReader.readFresh()),
    getOrvoBotTermsRecord: () => account.read(async (access) => (await terms()).fetchTermsRecord(access)),
    markOrvoBotTermsSeen: () => account.read(async (access) => (await terms()).markTermsSeen(access)),
  } satisfies Partial<MainEdgeHandlers>;
}
