import { joinByName } from '../../../foundation/joinByName.ts';
import { lazy } from '../../../foundation/lazy.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import { backendAccessForScope } from '../../accounts/backend/accountClients.ts';
import type { BackendAccess } from '../../accounts/backend/backendAccess.ts';
import type { ServerBots } from '../../box/coordinator/controlExecutors.ts';
import type { ServerRequests } from '../../hostArea.ts';
import { toActionFailure } from './actions/actionFailure.ts';

/** Does what the coordinator asks for the Bots that live on the server. Never fails: each request gets a reply. */
export function createServerRequestPerformer({
  access,
  getRequests,
}: {
  access: BackendAccess;
  /** The areas are complete only after the coordinator's host has been made. */
  getRequests(): readonly ServerRequests[];
}): ServerBots['perform'] {
  const table = lazy(() => joinByName('server requests', getRequests()));

  return async ({ method, args }, { account, signal }) => {
    const perform = ownMember(table(), method);
    if (!perform) return { status: 'unimplemented', scope: 'server' };
    try {
      const value = await perform(args, { access: backendAccessForScope(access, account.scope), signal });
      return { status: 'ok', value: value ?? null };
    } catch (error) {
      return toActionFailure(error);
    }
  };
}
