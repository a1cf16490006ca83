import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { choice, nonBlankText, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadMatching, payloadNamed } from '../../../foundation/validate/payload.ts';
import { rpcObject } from '../../../foundation/validate/rpcValidator.ts';
import type { AccountAccess, TermsRecord } from '../accountAccess.ts';
import type { AuthStatus, LoginFlight, SignedOutStatus } from '../authStatus.ts';
import type { Machine, MachineRoster } from '../machines.ts';
import type { SavedAccounts } from '../savedAccounts.ts';

export const PROFILE_PHOTO_MAX_BYTES = 2 * 1024 * 1024;

const profilePhoto = payloadNamed(
  'profile photo: PNG, JPEG, or WebP bytes of at most 2 MB',
  rpcObject({
    contentType: choice('image/png', 'image/jpeg', 'image/webp'),
    bytes: payloadMatching(
      'picture',
      (value): value is Uint8Array => value instanceof Uint8Array && value.length <= PROFILE_PHOTO_MAX_BYTES,
    ),
  }),
);

export const accountMethods = {
  // Sign-in. A failure isn't a refused call, but a signed-out status with its cause.
  getMivrenAuthStatus: rpcMethod<AuthStatus>().noArgs,
  loginMivren: rpcMethod<AuthStatus>().noArgs,
  getMivrenLoginFlight: rpcMethod<LoginFlight | null>().noArgs,
  cancelMivrenLoginFlight: rpcMethod().noArgs,
  reopenMivrenLoginLink: rpcMethod().noArgs,
  copyMivrenLoginLink: rpcMethod().noArgs,
  logoutMivren: rpcMethod<SignedOutStatus>().noArgs,

  // Accounts on this computer
  listMivrenAccounts: rpcMethod<SavedAccounts>().noArgs,
  addMivrenAccount: rpcMethod<AuthStatus>().noArgs,
  switchMivrenAccount: rpcMethod<AuthStatus>().args({ accountId: text }),
  removeMivrenAccount: rpcMethod<SavedAccounts>().args({ accountId: text }),
  updateMivrenAccountName: rpcMethod<AuthStatus>().args({ name: text }),
  /** The picture itself, as a data URL. */
  getMivrenAvatar: rpcMethod<string | null>().noArgs,
  updateMivrenProfilePhoto: rpcMethod<AuthStatus>().args({ photo: profilePhoto, accountSlot: nonBlankText }),

  // The account's other computers. Null while they may not be stored.
  getTambMachines: rpcMethod<MachineRoster | null>().noArgs,
  updateTambMachineLabel: rpcMethod<Machine>().args({ machineId: text, label: text }),
  removeTambMachine: rpcMethod().args({ machineId: text, accountSlot: text }),

  // What the account may do
  getTambAccess: rpcMethod<AccountAccess>().noArgs,
  getTambAccessFresh: rpcMethod<AccountAccess>().noArgs,
  getOrvoBotTermsRecord: rpcMethod<TermsRecord>().noArgs,
  markOrvoBotTermsSeen: rpcMethod<TermsRecord>().noArgs,
};
