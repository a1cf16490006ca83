import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, choice, flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadNamed } from '../../../foundation/validate/payload.ts';
import { rpcObject, rpcOptional, rpcUnion } from '../../../foundation/validate/rpcValidator.ts';

const connectionId = nonEmptyText;
const entryId = nonEmptyText;
const harness = rpcOptional(choice('box', 'temporal'));

/** Through the 1Password app, or with a token of a service account. */
const onePasswordConnection = payloadNamed(
  '1Password connection',
  rpcUnion(
    rpcObject({
      accountUuid: nonEmptyText,
      vaultName: nonEmptyText,
      accountUrl: rpcOptional(text),
      accountEmail: rpcOptional(text),
      connectionId: rpcOptional(connectionId),
    }),
    rpcObject({ serviceAccountToken: nonEmptyText, connectionId: rpcOptional(connectionId) }),
  ),
);

export const credentialMethods = {
  /** The names of the user's own secrets. */
  listSecrets: rpcMethod<{ keys: string[] }>().noArgs,

  getCredentialsState: rpcMethod<unknown>().noArgs,
  syncCredentialProvider: rpcMethod<unknown>().noArgs,
  disconnectCredentialProvider: rpcMethod<unknown>().args({ connectionId }),
  setOnePasswordPreviousIntegration: rpcMethod<unknown>().args({ usePreviousIntegration: flag }),
  connectCredentialProviderOAuth: rpcMethod<unknown>().args({ connectionId: rpcOptional(connectionId) }),
  cancelCredentialProviderOAuth: rpcMethod<unknown>().noArgs,
  detectCredentialMint: rpcMethod<unknown>().noArgs,
  startCredentialMint: rpcMethod<unknown>().args(onePasswordConnection),
  previewCredentialVaultMove: rpcMethod<unknown>().args({ connectionId }),
  moveCredentialVaultItem: rpcMethod<unknown>().args({ connectionId, itemId: nonEmptyText }),

  // A Bot asks for a login
  approveCredentialRequest: rpcMethod<unknown>().args({
    entryId,
    agentId,
    credentialId: nonEmptyText,
    connectionId,
    catalogRevision: nonEmptyText,
    targetSite: nonEmptyText,
    harness,
    confirmedAddSite: rpcOptional(nonEmptyText),
  }),
  denyCredentialRequest: rpcMethod<unknown>().args({ entryId, agentId, harness }),
  isOnePasswordAppInstalled: rpcMethod<boolean>().noArgs,
  approveOnePasswordInBrowser: rpcMethod<unknown>().args({
    accessRequestId: nonEmptyText,
    appLink: nonEmptyText,
  }),
  nudgeOnePasswordAccessRequest: rpcMethod<unknown>().args({
    accessRequestId: nonEmptyText,
    agentId: rpcOptional(agentId),
    entryId: rpcOptional(entryId),
  }),
};
