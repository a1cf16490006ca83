import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, choice, flag, nonEmptyText, text } from '../../../foundation/validate/namedValidators.ts';
import { payloadNamed } from '../../../foundation/validate/payload.ts';
import { rpcObject, rpcOptional, rpcUnion } from '../../../foundation/validate/rpcValidator.ts';
import type {
  BrowserApproval,
  CredentialConnectOutcome,
  CredentialDecision,
  CredentialMintReadiness,
  CredentialsState,
  VaultMovePreview,
  VaultMoveResult,
} from '../onePassword.ts';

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

  getCredentialsState: rpcMethod<CredentialsState>().noArgs,
  syncCredentialProvider: rpcMethod<CredentialsState>().noArgs,
  disconnectCredentialProvider: rpcMethod<CredentialsState>().args({ connectionId }),
  setOnePasswordPreviousIntegration: rpcMethod<CredentialsState>().args({ usePreviousIntegration: flag }),
  /** Settles once the user has finished, or has given up. */
  connectCredentialProviderOAuth: rpcMethod<CredentialConnectOutcome>().args({
    connectionId: rpcOptional(connectionId),
  }),
  cancelCredentialProviderOAuth: rpcMethod().noArgs,
  detectCredentialMint: rpcMethod<CredentialMintReadiness>().noArgs,
  startCredentialMint: rpcMethod<CredentialsState>().args(onePasswordConnection),
  previewCredentialVaultMove: rpcMethod<VaultMovePreview>().args({ connectionId }),
  moveCredentialVaultItem: rpcMethod<VaultMoveResult>().args({ connectionId, itemId: nonEmptyText }),

  // A Bot asks for a login
  approveCredentialRequest: rpcMethod<CredentialDecision>().args({
    entryId,
    agentId,
    credentialId: nonEmptyText,
    connectionId,
    catalogRevision: nonEmptyText,
    targetSite: nonEmptyText,
    harness,
    confirmedAddSite: rpcOptional(nonEmptyText),
  }),
  denyCredentialRequest: rpcMethod<CredentialDecision>().args({ entryId, agentId, harness }),
  isOnePasswordAppInstalled: rpcMethod<boolean>().noArgs,
  approveOnePasswordInBrowser: rpcMethod<BrowserApproval>().args({
    accessRequestId: nonEmptyText,
    appLink: nonEmptyText,
  }),
  nudgeOnePasswordAccessRequest: rpcMethod().args({
    accessRequestId: nonEmptyText,
    agentId: rpcOptional(agentId),
    entryId: rpcOptional(entryId),
  }),
};
