import type { AccountAccess } from '../../contracts/host/accountAccess.ts';
import type { MainEdgeHandlers } from '../hostArea.ts';
import type { AccessReader } from './accessReader.ts';
import { fetchTermsRecord, markTermsSeen } from './account-data/terms.ts';
import type { SignedInAccount } from './signedInAccount.ts';

export interface AccessHandlerDeps {
  account: SignedInAccount;
  accessReader: AccessReader;
  /** Called with what the account may do, since its box depends on that too. */
  noteAccess(access: AccountAccess, by: { isAsked: boolean }): void;
}

export function accessHandlers({ account, accessReader, noteAccess }: AccessHandlerDeps) {
  const noted = async (reading: Promise<AccountAccess>, isAsked: boolean) => {
    const access = await reading;
    noteAccess(access, { isAsked });
    return access;
  };
  return {
    getTambAccess: () => noted(accessReader.read(), false),
    getTambAccessFresh: () => noted(accessReader.readFresh(), true),
    getOrvoBotTermsRecord: () => account.read(fetchTermsRecord),
    markOrvoBotTermsSeen: () => account.read(markTermsSeen),
  } satisfies Partial<MainEdgeHandlers>;
}
