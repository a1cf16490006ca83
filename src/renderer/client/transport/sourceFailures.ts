import type { CoordinatorFailureMetadata } from '../../../contracts/coordinator/failureMetadata.ts';
import { IMPORT_ACCESS_DENIED } from '../../../contracts/coordinator/methods/templates.ts';
import type { McpConfigFailure } from '../../../contracts/coordinator/mcpConfigFailure.ts';
import { SERVER_REFUSED } from '../../../contracts/coordinator/serverReadReply.ts';
import { SOURCE_FAILURE_CODES, type SourceFailure } from '../../../contracts/coordinator/sourceFailure.ts';
import type { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { failureCodes } from './failureCodes.ts';
import { mcpConfigFailureText } from '../integrations/mcp/connectorTexts.ts';
import { cancellationFailure, hostRefusal, malformedReplyFailure, transportFailure } from './failures.ts';

/** Turns the failure of a coordinator's reply into what stores and screens know. */
export function raiseSourceFailure(method: string, reply: SourceFailure): never {
  const { code, message, failureCode, failureMetadata, retryAfterMs } = reply;
  if (code === SOURCE_FAILURE_CODES.cancelled) throw cancellationFailure();
  if (code === SOURCE_FAILURE_CODES.malformedReply) throw malformedReplyFailure(message);
  if (failureCode === 'temporal-creation-refused') throw hostRefusal(failureCodes.creationRefused, message);
  if (failureCode === failureCodes.searchRateLimited)
    throw hostRefusal(failureCode, message, {
      retry: { owner: 'client', command: method },
      ...(retryAfterMs !== undefined && { retryAfterMs }),
    });

  const text = `${code}: ${message}`;
  if (failureMetadata) throw boxAccessFailure(failureMetadata, text);
  if (failureCode === undefined) raiseForFailureMessage(reply);
  else raiseForFailureCode(failureCode, reply);
  throw transportFailure(method, text, reply.transportKind);
}

function boxAccessFailure(metadata: CoordinatorFailureMetadata, text: string): ClientError {
  switch (metadata.kind) {
    case 'box-blocked':
      return hostRefusal(failureCodes.boxBlocked, text, {
        transportKind: 'box_blocked',
        tambBoxBlockReason: metadata.reason,
        ...(metadata.display && { display: metadata.display }),
      });
    case 'no-storage':
      return hostRefusal(failureCodes.boxWithoutStorage, text, {
        transportKind: 'no_storage',
        cloudAgentStorageDisabled: metadata.info,
      });
    case 'access-denied':
    case 'tamb-access-denied':
      return hostRefusal(failureCodes.boxAccessDenied, text, { transportKind: 'access_denied' });
  }
}

/** Older gateways name some refusals only in the message. */
function raiseForFailureMessage({ message, skillPublishRefusalKind }: SourceFailure): void {
  for (const code of [failureCodes.nonceMismatch, failureCodes.reviewStale])
    if (message.startsWith(code)) throw hostRefusal(code);
  if (message.includes(IMPORT_ACCESS_DENIED)) throw templateImportDenied();
  if (message.startsWith(failureCodes.skillPublishRefused))
    throw skillPublishRefusal(message, skillPublishRefusalKind);
}

/** These codes say it all; the message is for logs. */
const withoutText: readonly string[] = [
  failureCodes.nonceMismatch,
  failureCodes.reviewStale,
  failureCodes.handoffStale,
];
const withText: readonly string[] = [
  failureCodes.unavailable,
  failureCodes.messageTooLong,
  failureCodes.agentUnavailable,
  failureCodes.agentWithoutAccess,
  failureCodes.taskUnavailable,
  failureCodes.renameRefused,
  failureCodes.manageRefused,
  failureCodes.skillPluginRemoved,
  failureCodes.templateNotFound,
  failureCodes.templateAutoOpenRefused,
  // No store tells these apart. They are here so that the user reads the reason, and is offered no retry.
  SERVER_REFUSED,
  'agent/is-group',
  'agent/is-main',
  'agent/name-empty',
  'agent/name-too-long',
  'agent/not-found',
  'avatar/not-png',
  'avatar/too-large',
  'card/stale',
  'entry/invalid-action',
  'entry/not-found',
  'feedback/closed',
  'feedback/no-vote',
  'group/nested',
  'group/no-members',
  'group/not-a-group',
  'labeler/unknown-answer',
  'reaction/invalid-emoji',
];

function raiseForFailureCode(failureCode: string, reply: SourceFailure): void {
  const { message, skillPublishRefusalKind, mcpConfigFailure } = reply;
  if (withoutText.includes(failureCode)) throw hostRefusal(failureCode);
  if (withText.includes(failureCode)) throw hostRefusal(failureCode, message);
  switch (failureCode) {
    case IMPORT_ACCESS_DENIED:
    case failureCodes.templateImportDenied:
      throw templateImportDenied();
    case failureCodes.skillPublishRefused:
      throw skillPublishRefusal(message, skillPublishRefusalKind);
    case failureCodes.mcpConfigRefused:
      throw mcpConfigFailure ? mcpConfigRefusal(mcpConfigFailure) : hostRefusal(failureCode, message);
    case failureCodes.scmConnectRefused:
      throw hostRefusal(failureCode, message, { scmConnectRefusal: message });
  }
}

const templateImportDenied = () =>
  hostRefusal(failureCodes.templateImportDenied, 'You don’t have access to this template.');

function mcpConfigRefusal(failure: McpConfigFailure): ClientError {
  const [code, detail] = [`mcp-config/${kebab(failure.kind)}`, mcpConfigFailureText(failure)];
  return hostRefusal(code, detail, { display: { title: code, detail } });
}

/** The kind, where there is one, becomes the code's reason. */
function skillPublishRefusal(message: string, kind?: string): ClientError {
  const reason = message.slice(failureCodes.skillPublishRefused.length).replace(/^:\s*/, '');
  const isNamed = message.startsWith(failureCodes.skillPublishRefused);
  return hostRefusal(
    kind ? `skill-publish/${kebab(kind)}` : failureCodes.skillPublishRefused,
    isNamed && reason ? reason : message,
  );
}

const kebab = (name: string) => name.replaceAll('_', '-');
