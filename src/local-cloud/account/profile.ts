import { randomUUID } from 'node:crypto';
import { AccountMethods } from '../../proto/duzaziru/v1/account_pb.js';
import { callingTeamOf } from '../backend/callingTeam.ts';
import { backendMethods, callerOf } from '../backend/methods.ts';
import type { CloudParts } from '../parts.ts';
import type { Accounts, CloudAccount } from '../world/accounts.ts';

const photoOf = (account: CloudAccount) =>
  account.keep<{ current?: { id: string; contentType: string; base64: string } }>('photo', () => ({}));

const PHOTO_PATH = /^\/photos\/([^/]+)\/([^/]+)$/;

/** For the website. Each photo has an address of its own, which can't be guessed. */
export function photoAt(path: string, accounts: Pick<Accounts, 'ofAuthId'>) {
  const [, owner, id] = PHOTO_PATH.exec(path) ?? [];
  const account = owner && accounts.ofAuthId(Buffer.from(owner, 'base64url').toString());
  const photo = account ? photoOf(account).current : undefined;
  return photo && photo.id === id
    ? { contentType: photo.contentType, bytes: Buffer.from(photo.base64, 'base64') }
    : null;
}

export function profileMethods({ websiteUrl }: Pick<CloudParts, 'websiteUrl'>) {
  const pictureOf = (account: CloudAccount) => {
    const { current } = photoOf(account);
    const owner = Buffer.from(account.identity.authId).toString('base64url');
    return current ? { profilePictureUrl: new URL(`/photos/${owner}/${current.id}`, websiteUrl()).href } : {};
  };
  return backendMethods('DashboardService', AccountMethods, {
    getMe({ teamId }, context) {
      const account = callerOf(context);
      const team = callingTeamOf(context, teamId);
      return { ...account.identity, ...pictureOf(account), ...(team && { teamId: team.id }) };
    },
    updateAccountName({ name }, context) {
      const [firstName = '', ...others] = name.split(' ');
      Object.assign(callerOf(context).identity, { firstName, lastName: others.join(' ') });
      return {};
    },
    updateProfilePhoto({ contentType, bytes }, context) {
      const account = callerOf(context);
      photoOf(account).current = {
        id: randomUUID(),
        contentType,
        base64: Buffer.from(bytes).toString('base64'),
      };
      return pictureOf(account);
    },
  });
}
