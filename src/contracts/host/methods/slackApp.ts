import { rpcMethod } from '../../../foundation/edge/declaration.ts';
import { agentId, flag, nonBlankText } from '../../../foundation/validate/namedValidators.ts';
import { rpcNullable, rpcOptional } from '../../../foundation/validate/rpcValidator.ts';

/** A Bot's app in Slack. */
export const slackAppMethods = {
  getOrvoBotSlackInstallState: rpcMethod<unknown>().args({ agentId }),
  startOrvoBotSlackConnect: rpcMethod<
    { kind: 'started'; url: string } | { kind: 'unsupported_harness' | 'not_published' }
  >().args({ agentId }),
  installOrvoBotSlackApp: rpcMethod<unknown>().args({
    agentId,
    slackTeamId: rpcNullable(nonBlankText),
    replaceExistingApp: rpcOptional(flag),
    approvalRequestResubmitted: rpcOptional(flag),
  }),
  reinstallOrvoBotSlackApp: rpcMethod<unknown>().args({ agentId, automatic: flag }),
  uninstallOrvoBotSlackApp: rpcMethod<unknown>().args({ agentId, forgetIfUnreachable: rpcOptional(flag) }),
};
