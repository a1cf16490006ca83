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
import { forPerson, setting } from '../methodDeclaration.ts';
import type { OutlineRow } from './transcripts.ts';

const backendRead = { servedBy: 'backend', isRead: true, timeoutMs: 15_000 } as const;
const run = { bcId: nonBlankText };
const proposal = { ...run, proposalId: nonBlankText };
const app = { ...run, projectDir: text };
/** The card is held until the answer has come or is given up. Its list then tells what holds. */
const decision = forPerson<PublishDecision>({ reply: replySchemas.decision, timeoutMs: 60_000 });

export const cloudAgentMethods = {
  /** Null for a run that doesn't exist. */
  getCloudAgentInfo: forPerson<CloudAgentInfo | null>(backendRead).args({
    bcId: text,
    includeFiles: rpcOptional(flag),
    includeArtifacts: rpcOptional(flag),
  }),
  getCloudAgentConversation: forPerson<OutlineRow[]>(backendRead).args(run),
  ensureCloudAgentArtifacts: forPerson().anyRecord,
  stopCloudAgent: forPerson(setting).args(run),
  getCloudAgentPublishProposals: forPerson<PublishProposals>({ reply: replySchemas.proposals }).args(run),
  listCloudAgentPublishedApps: forPerson().anyRecord,
  /** An empty `slug` keeps the proposed one, as does a missing `visibility`. */
  confirmCloudAgentPublishProposal: decision.args({
    ...proposal,
    slug: text,
    visibility: rpcOptional(choice('private', 'team', 'public')),
  }),
  dismissCloudAgentPublishProposal: decision.args(proposal),
  updateCloudAgentPublishApp: forPerson().anyRecord,
  getCloudAgentAppSecrets: forPerson<AppSecrets>({ reply: replySchemas.secrets }).args(app),
  setCloudAgentAppSecrets: forPerson<SavedAppSecrets>({
    reply: replySchemas.savedSecrets,
    timeoutMs: 25_000,
  }).args({
    ...app,
    secrets: rpcArray(appSecretValue),
  }),
  /** Lets the run know that it can go on. Only names are told. */
  tellCloudAgentAppSecretsSet: forPerson({ timeoutMs: 25_000 }).args({
    ...app,
    names: rpcArray(nonBlankText),
  }),
  unpublishCloudAgentPublishApp: decision.args({ ...run, slug: nonBlankText }),
  createCloudAgentAppsGateTicket: forPerson().anyRecord,
};
