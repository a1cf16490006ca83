import { choice, flag, nonBlankText, text } from '../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import {
  type AppSecrets,
  appSecretValue,
  type CloudAgentInfo,
  type PublishDecision,
  type PublishProposals,
  replySchemas,
  type SavedAppSecrets,
} from '../cloudAgents.ts';
import { forPerson } from '../methodDeclaration.ts';
import type { OutlineRow } from './transcripts.ts';

const backendRead = { servedBy: 'backend', isRead: true, timeoutMs: 15_000 } as const;
const run = { bcId: nonBlankText };
const proposal = { ...run, proposalId: nonBlankText };
const app = { ...run, projectDir: text };

export const cloudAgentMethods = {
  /** Null for a run that doesn't exist. */
  getCloudAgentInfo: forPerson<CloudAgentInfo | null>(backendRead).args({
    bcId: text,
    includeFiles: rpcOptional(flag),
    includeArtifacts: rpcOptional(flag),
  }),
  getCloudAgentConversation: forPerson<OutlineRow[]>(backendRead).args(run),
  ensureCloudAgentArtifacts: forPerson().anyRecord,
  stopCloudAgent: forPerson().args(run),
  getCloudAgentPublishProposals: forPerson<PublishProposals>({ reply: replySchemas.proposals }).args(run),
  listCloudAgentPublishedApps: forPerson().anyRecord,
  /** An empty `slug` keeps the proposed one, as does a missing `visibility`. */
  confirmCloudAgentPublishProposal: forPerson<PublishDecision>({ reply: replySchemas.decision }).args({
    ...proposal,
    slug: text,
    visibility: rpcOptional(choice('private', 'team', 'public')),
  }),
  dismissCloudAgentPublishProposal: forPerson<PublishDecision>({ reply: replySchemas.decision }).args(
    proposal,
  ),
  updateCloudAgentPublishApp: forPerson().anyRecord,
  getCloudAgentAppSecrets: forPerson<AppSecrets>({ reply: replySchemas.secrets }).args(app),
  setCloudAgentAppSecrets: forPerson<SavedAppSecrets>({ reply: replySchemas.savedSecrets }).args({
    ...app,
    secrets: rpcArray(appSecretValue),
  }),
  /** Lets the run know that it can go on. Only names are told. */
  tellCloudAgentAppSecretsSet: forPerson().args({ ...app, names: rpcArray(nonBlankText) }),
  unpublishCloudAgentPublishApp: forPerson<PublishDecision>({ reply: replySchemas.decision }).args({
    ...run,
    slug: nonBlankText,
  }),
  createCloudAgentAppsGateTicket: forPerson().anyRecord,
};
