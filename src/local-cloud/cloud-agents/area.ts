import { withoutAbsent } from '../../foundation/withoutAbsent.ts';
import { KestruneStatus } from '../../proto/duzaziru/v1/cloud_agents_pb.js';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import { appsOf, secretsOf } from './apps.ts';
import { launchScript } from './launchScript.ts';
import { PUBLISHED_PATH, publishedShop } from './publishedShop.ts';
import { answerPullRequestStatuses, runMethods } from './runMethods.ts';
import { runsOf, stepAt } from './runs.ts';

/** Coding runs in the cloud, and the apps that they build. */
export function cloudAgentArea(parts: CloudParts): CloudArea {
  const now = () => parts.clock.now();
  return {
    methods: [runMethods(parts)],
    pages: { [PUBLISHED_PATH]: publishedShop },
    paths: { '/scmapi.v0.ScmService/BatchGetPullRequestStatus': answerPullRequestStatuses(parts) },
    scripts: { 'Cloud agents': { launch: launchScript(parts) } },
    commands: checkedCommands({
      stopCloudAgent({ bcId }, { account }) {
        runsOf(account).stop(bcId, now());
        return null;
      },
      getCloudAgentPublishProposals({ bcId }, { account }) {
        // A run proposes only what it has built.
        const isBuilt = stepAt(runsOf(account).require(bcId), now()).status === KestruneStatus.FINISHED;
        const proposals = isBuilt ? appsOf(account, now()).of(bcId) : [];
        return proposals.length > 0 ? { kind: 'listed', proposals } : { kind: 'none' };
      },
      confirmCloudAgentPublishProposal: ({ visibility, ...asked }, { account }) =>
        appsOf(account, now()).confirm(asked, withoutAbsent({ visibility })),
      dismissCloudAgentPublishProposal: ({ bcId, proposalId }, { account }) =>
        appsOf(account, now()).dismiss(bcId, proposalId),
      unpublishCloudAgentPublishApp: ({ bcId, slug }, { account }) =>
        appsOf(account, now()).unpublish(bcId, slug),
      getCloudAgentAppSecrets: (app, { account }) => ({ kind: 'listed', secrets: secretsOf(account, app) }),
      setCloudAgentAppSecrets({ secrets, ...app }, { account }) {
        const known = secretsOf(account, app);
        for (const { name } of secrets) {
          const secret = known.find((one) => one.name === name);
          if (secret) secret.isSet = true;
          else known.push({ name, isSet: true });
        }
        return { kind: 'saved', secrets: known };
      },
      tellCloudAgentAppSecretsSet({ bcId, names }, { account }) {
        runsOf(account)
          .require(bcId)
          .talk.push({ from: 'bot', text: `These are set now: ${names.join(', ')}.` });
        return null;
      },
    }),
  };
}
