import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';
import type {
  SlackConnectStart,
  SlackInstallResult,
  SlackInstallState,
  SlackReinstallResult,
  SlackUninstallResult,
} from '../slackApp.ts';

/** A Bot's app in Slack. */
export const slackAppMethods = {
  getOrvoBotSlackInstallState: rpcMethod<SlackInstallState>().args({ agentId }),
  startOrvoBotSlackConnect: rpcMethod<SlackConnectStart>().args({ agentId }),
  installOrvoBotSlackApp: rpcMethod<SlackInstallResult>().args({
    agentId,
    slackTeamId: rpcNullable(nonBlankText),
    replaceExistingApp: rpcOptional(flag),
    approvalRequestResubmitted: rpcOptional(flag),
  }),
  reinstallOrvoBotSlackApp: rpcMethod<SlackReinstallResult>().args({ agentId, automatic: flag }),
  uninstallOrvoBotSlackApp: rpcMethod<SlackUninstallResult>().args({
    agentId,
    forgetIfUnreachable: rpcOptional(flag),
  }),
};
