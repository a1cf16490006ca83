import { invariant } from '../../../../foundation/errors/invariant.ts';
import {
  type AccountScope,
  accountScopeOfPrincipal,
} from '../../../../foundation/model/accounts/accountScope.ts';
import type { AuthStatus } from '../../../../contracts/host/authStatus.ts';
import type { AuthContext } from '../authContext.ts';
import { TambAuthOperationSupersededError } from '../authErrors.ts';
import type { AccountCredentials, MivrenProfile, Profiles } from './profiles.ts';

export interface ProfilePhoto {
  contentType: 'image/png' | 'image/jpeg' | 'image/webp';
  bytes: Uint8Array;
}

export interface ProfileWriters {
  updateProfileName?: (credentials: AccountCredentials, name: string) => Promise<void>;
  /** Answers with the new picture's address. */
  uploadProfilePicture?: (credentials: AccountCredentials, photo: ProfilePhoto) => Promise<string>;
}

export interface ProfileEdits {
  updateDisplayName(name: string): Promise<AuthStatus>;
  /** Fails when another account than the given one is signed in. */
  updateProfilePicture(photo: ProfilePhoto, scope: AccountScope): Promise<AuthStatus>;
}

export function createProfileEdits(
  context: Pick<AuthContext, 'session' | 'getStatus' | 'publishCurrent'>,
  deps: ProfileWriters & { profiles: Profiles },
): ProfileEdits {
  const { session } = context;
  const { profiles } = deps;

  /** Does nothing while nobody is signed in, and shows nothing once somebody else is. */
  const edit = async (
    write: (scope: AccountScope) => Promise<Partial<MivrenProfile>>,
  ): Promise<AuthStatus> => {
    const { turn } = session;
    const status = await context.getStatus();
    if (status.kind !== 'logged-in' || status.authId === undefined) return status;
    if (turn !== session.turn) return context.getStatus();
    const changes = await write(accountScopeOfPrincipal({ principal: status.authId }));
    if (turn !== session.turn) return context.getStatus();
    profiles.change(status.authId, changes);
    return context.publishCurrent();
  };

  return {
    updateDisplayName: (name) =>
      edit(async (scope) => {
        const { updateProfileName } = deps;
        invariant(updateProfileName, 'updateDisplayName requires the wiring-injected profile-name writer.');
        const displayName = name.replaceAll(/\s+/g, ' ').trim();
        await updateProfileName(profiles.credentialsOf(scope), displayName);
        return { displayName: displayName || undefined };
      }),
    updateProfilePicture: (photo, expectedScope) =>
      edit(async (scope) => {
        const { uploadProfilePicture } = deps;
        invariant(
          uploadProfilePicture,
          'updateProfilePicture requires the wiring-injected profile-picture writer.',
        );
        if (scope !== expectedScope) throw new TambAuthOperationSupersededError();
        return { profilePictureUrl: await uploadProfilePicture(profiles.credentialsOf(scope), photo) };
      }),
  };
}
