import { type RerunResult, routinesIn } from '../../../../contracts/coordinator/routine.ts';
import { routineWebhookUrl } from '../../../../contracts/host/routineWebhook.ts';
import { reportDesktopEdgeFailure } from '../../../../foundation/errors/edgeFailures.ts';
import { accountScopeOfToken } from '../../../../foundation/model/accounts/accountScope.ts';
import { text } from '../../../../foundation/validate/namedValidators.ts';
import { rpcArray, rpcObject } from '../../../../foundation/validate/rpcValidator.ts';
import {
  type OrvoBotAgentAutomation,
  OrvoBotAgentAutomationRerunResult as Rerun,
  TasksAndAutomationsMethods,
} from '../../../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { serviceOf } from '../../../../proto/serviceOf.ts';
import type { BackendAccess } from '../../../accounts/backend/backendAccess.ts';
import type { ServerRequests } from '../../../hostArea.ts';
import { botClient, requireField } from '../../clients/botClient.ts';
import { capabilitiesOf, recordIn } from '../../contents/automationRecords.ts';
import type { AutomationWebhookKeyStore, KeyAddress } from '../../webhooks/webhookKeyStore.ts';
import { checkedArgs, refusedAction } from './actionFailure.ts';
import { checkedRequests } from './checkedRequests.ts';

const RoutinesService = serviceOf('duzaziru.v1.OrvoBotService', TasksAndAutomationsMethods);

const RERUN_RESULTS = new Map<Rerun, RerunResult>([
  [Rerun.STARTED, 'started'],
  [Rerun.ALREADY_RERUN, 'already_rerun'],
  [Rerun.STARTING, 'starting'],
  [Rerun.NOT_OFFERED, 'not_offered'],
]);

const manyBots = rpcObject({ agentIds: rpcArray(text) });

const routinesOf = ({ automations }: { automations: OrvoBotAgentAutomation[] }) =>
  routinesIn(
    automations.map(({ automationId, recordJson, viewerPermissions }) => ({
      ...recordIn(recordJson),
      id: automationId,
      ...(viewerPermissions && { viewerCapabilities: capabilitiesOf(viewerPermissions) }),
    })),
  );

interface NamedRoutine {
  id: string;
  automationId: string;
}

async function keyAddressOf(access: BackendAccess, { id, automationId }: NamedRoutine): Promise<KeyAddress> {
  const { backendUrl } = access.backend;
  const accountScope = accountScopeOfToken({ accessToken: await access.getAccessToken({ backendUrl }) });
  return { backendUrl, accountScope, agentId: id, automationId };
}

export interface RoutineActionsDeps {
  readTimeZone(): string | null;
  webhookKeys: AutomationWebhookKeyStore;
}

/** The routines of a Bot on the server. */
export function routineActions({ readTimeZone, webhookKeys }: RoutineActionsDeps): ServerRequests {
  const inZone = <Request extends { id: string }>({ id, ...request }: Request) => ({
    ...request,
    agentId: id,
    timeZone: readTimeZone() ?? undefined,
  });
  async function list(access: BackendAccess, id: string) {
    const { service, callOptions } = botClient(RoutinesService, { access });
    return routinesOf(await service().listOrvoBotAgentAutomations(inZone({ id }), callOptions));
  }
  async function credentialOf(access: BackendAccess, named: NamedRoutine) {
    const { service, callOptions } = botClient(RoutinesService, { access });
    const address = await keyAddressOf(access, named);
    const { backendUrl, agentId, automationId } = address;
    async function issue(): Promise<string> {
      const { key } = await service().issueOrvoBotAutomationWebhookKey(
        { agentId, automationId },
        callOptions,
      );
      return requireField('IssueOrvoBotAutomationWebhookKey', 'key', key);
    }
    const key = await webhookKeys.runExclusive(address, async () => {
      const routine = (await list(access, agentId)).find(({ id }) => id === automationId);
      if (!routine) throw refusedAction('There is no such routine.');
      return webhookKeys.ensure(address, routine.createdAt, issue);
    });
    return { url: routineWebhookUrl(backendUrl, address), key };
  }

  return {
    async listAccountAutomations(args, { access }) {
      const { agentIds } = checkedArgs('listAccountAutomations', manyBots, args);
      const { service, callOptions } = botClient(RoutinesService, { access });
      const timeZone = readTimeZone() ?? undefined;
      const { agents } = await service().listOrvoBotAccountAutomations({ agentIds, timeZone }, callOptions);
      return agents.map((group) => {
        const { agentId, unavailable, readIndividually } = group;
        return { agentId, unavailable, readIndividually, automations: routinesOf(group) };
      });
    },
    ...checkedRequests({
      getAgentAutomations: ({ id }, { access }) => list(access, id),
      async setAgentAutomationEnabled(change, { access }) {
        const { service, callOptions } = botClient(RoutinesService, { access });
        return routinesOf(await service().setOrvoBotAgentAutomationEnabled(inZone(change), callOptions));
      },
      async deleteAgentAutomation(routine, { access }) {
        const { service, callOptions } = botClient(RoutinesService, { access });
        const address = await keyAddressOf(access, routine);
        const left = routinesOf(await service().deleteOrvoBotAgentAutomation(inZone(routine), callOptions));
        // The routine is gone whether or not its key goes too.
        await webhookKeys
          .runExclusive(address, () => webhookKeys.remove(address))
          .catch((error: unknown) => reportDesktopEdgeFailure('secret-store', 'remove', error));
        return left;
      },
      async runAgentAutomationNow({ id, ...run }, { access }) {
        const { service, callOptions } = botClient(RoutinesService, { access });
        await service().runOrvoBotAgentAutomationNow({ ...run, agentId: id }, callOptions);
        return null;
      },
      async rerunAutomationFromCard({ id, ...card }, { access }) {
        const { service, callOptions } = botClient(RoutinesService, { access });
        const { result } = await service().rerunOrvoBotAgentAutomationFromCard(
          { ...card, agentId: id },
          callOptions,
        );
        return { result: RERUN_RESULTS.get(result) ?? 'failed' };
      },
      getAutomationWebhookCredential: (routine, { access }) => credentialOf(access, routine),
      async runAutomationWebhook(routine, { access, signal }) {
        const { url, key } = await credentialOf(access, routine);
        const { callOptions } = botClient(RoutinesService, { access });
        const response = await access.fetch(url, {
          method: 'POST',
          headers: { authorization: `Bearer ${key}`, 'content-type': 'application/json' },
          body: '{}',
          redirect: 'error',
          signal: AbortSignal.any([signal, AbortSignal.timeout(callOptions.timeoutMs)]),
        });
        await response.body?.cancel();
        if (!response.ok) throw refusedAction(`The webhook answered ${response.status}.`);
        return null;
      },
    }),
  };
}
