import { Code } from '@connectrpc/connect';
import {
  pluginRef,
  publishRequest,
  SKILL_PLUGIN_REMOVED,
  SKILL_PUBLISH_REFUSED,
  unpublishRequest,
} from '../../../contracts/coordinator/skillPublishing.ts';
import { isConnectError } from '../../accounts/backend/connectErrors.ts';
import type { ServerRequests } from '../../hostArea.ts';
import { botClient } from '../clients/botClient.ts';
import { connectErrorDetail } from '../clients/connectErrorDetail.ts';
import {
  checkedArgs,
  refusedAction,
  ServerActionError,
  toActionFailure,
} from '../server-bots/actions/actionFailure.ts';
import {
  MISMATCH_MESSAGES,
  PluginOwnershipReadError,
  PluginService,
  SkillPublishMismatchError,
} from './pluginOwnership.ts';
import { createSkillPublisher, PluginPackTooLargeError, type SkillPublisher } from './skillPublisher.ts';

const refused = (message: string, failureCode: string = SKILL_PUBLISH_REFUSED) =>
  refusedAction(message, failureCode).reply;

function toSkillPublishResult(error: unknown, method: string): ServerActionError['reply'] {
  if (error instanceof SkillPublishMismatchError)
    return refused(error.message, error.mismatch === 'plugin_removed' ? SKILL_PLUGIN_REMOVED : undefined);
  if (error instanceof PluginPackTooLargeError) return refused(error.message);
  if (error instanceof PluginOwnershipReadError) {
    if (isConnectError(error.cause, Code.PermissionDenied))
      return refused(MISMATCH_MESSAGES.plugin_team_not_readable);
    const failure = toActionFailure(error.cause);
    // "Unimplemented" would hand the command to the box, unchecked.
    const isUnread = failure.status === 'unimplemented';
    return isUnread ? { status: 'unavailable', kind: 'network', message: error.message } : failure;
  }
  if (isConnectError(error, Code.PermissionDenied) && method !== 'listSkillPublishTeams')
    return refused(connectErrorDetail(error) ?? error.rawMessage);
  return toActionFailure(error);
}

const steps: Record<string, (publisher: SkillPublisher, args: unknown, method: string) => Promise<unknown>> =
  {
    listSkillPublishTeams: (publisher) => publisher.listTeams(),
    publishSkillPack: (publisher, args, method) =>
      publisher.publish(checkedArgs(method, publishRequest, args)),
    checkSkillUnpublish: (publisher, args, method) =>
      publisher.checkUnpublish(checkedArgs(method, pluginRef, args).pluginId),
    unpublishSkillPlugin: (publisher, args, method) =>
      publisher.unpublish(checkedArgs(method, unpublishRequest, args)),
  };

/** While this is switched off, the box publishes with its own session. */
export const skillPublishActions = ({ isOn }: { isOn(): boolean }): ServerRequests =>
  Object.fromEntries(
    Object.entries(steps).map(([method, step]): [string, ServerRequests[string]] => [
      method,
      async (args, { access }) => {
        if (!isOn()) throw new ServerActionError({ status: 'unimplemented', scope: 'server' });
        return step(createSkillPublisher(botClient(PluginService, { access })), args, method).catch(
          (error: unknown) => {
            throw new ServerActionError(toSkillPublishResult(error, method));
          },
        );
      },
    ]),
  );
