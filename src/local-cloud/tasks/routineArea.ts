import { randomUUID } from 'node:crypto';
import type { HandlerContext } from '@connectrpc/connect';
import { ROUTINE_WEBHOOK_PATH } from '../../contracts/host/routineWebhook.ts';
import { attemptSync } from '../../foundation/attemptSync.ts';
import { AgentsMethods } from '../../proto/duzaziru/v1/agents_pb.js';
import {
  OrvoBotAgentAutomationRerunResult as Rerun,
  TasksAndAutomationsMethods,
} from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { routinePolicyOf } from '../bots/botRecord.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CallHandler } from '../serving/desk.ts';
import { answerJson, bearerOf } from '../serving/loopback.ts';
import { requireBotFor } from '../sharing/botAccess.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { mayCreateRoutines } from '../world/bot.ts';
import { Refused } from '../world/refused.ts';
import { type KeptRoutine, RUN_MS, routinesOf } from './routines.ts';
import { ownRoutinesOnWire, teamRoutineOnWire } from './routineWire.ts';
import { webhookKeysOf } from './webhookKeys.ts';

function triggerOf(words: string) {
  if (words === 'webhook') return { type: 'webhook' };
  if (words.startsWith('once ')) return { type: 'cron', schedule: words.slice('once '.length), once: true };
  return { type: 'cron', schedule: words || '0 9 * * *' };
}

const routine: Script = async (turn) => {
  if (!mayCreateRoutines(turn.account.bots.require(turn.prompt.agentId))) {
    await turn.say('Only people who manage me can set up routines.');
    return;
  }
  const [id, name] = [randomUUID(), 'Check in'];
  const trigger = triggerOf(turn.rest);
  routinesOf(turn.account, turn.prompt.agentId, turn).add({
    id,
    name,
    trigger,
    prompt: 'Ask how the day is going.',
  });
  const event = { type: 'automation-changed', action: 'created', automationId: id, automationName: name };
  turn.transcript.append({ kind: 'event', event });
  const link = `orvobot://app/v1/sidebar?automation=${id}`;
  await turn.say(
    trigger.type === 'webhook'
      ? `The routine is set up. Give the sender [its key](${link}&target=webhook-key).`
      : `I’ve set up [the routine](${link}).`,
    { pieces: 1 },
  );
};

/** Each Bot's routines. The box serves those of its Bots, the backend the others'. */
export function routineArea({ clock, accounts }: CloudParts): CloudArea {
  const routines = (account: CloudAccount, agentId: string) => routinesOf(account, agentId, clock);
  const inBox = (account: CloudAccount, id: string) =>
    account.bots.find(id)?.runsOn === 'box' ? routines(account, id).list() : [];
  const keysOf = (account: CloudAccount, agentId: string, automationId: string) =>
    webhookKeysOf(account, agentId, routines(account, agentId).own(automationId));

  function run(account: CloudAccount, agentId: string, automationId: string, trigger: 'manual' | 'webhook') {
    const ofBot = routines(account, agentId);
    ofBot.run(automationId, trigger);
    clock.schedule(RUN_MS + 50, ofBot.tell);
    return null;
  }
  /** Takes any entry of the conversation for a card that offers the rerun, but each only once. */
  function rerun(account: CloudAccount, agentId: string, card: { entryId: string; automationId: string }) {
    const used = account.keep<string[]>(`cards rerun of ${agentId}`, () => []);
    if (!account.transcript(agentId).find(card.entryId)) return 'not_offered';
    if (used.includes(card.entryId)) return 'already_rerun';
    run(account, agentId, card.automationId, 'manual');
    used.push(card.entryId);
    return 'started';
  }
  function forTeamList(context: HandlerContext, agentId: string, kept: KeptRoutine) {
    const account = callerOf(context);
    return teamRoutineOnWire(kept, {
      userId: account.identity.userId,
      displayName: account.identity.firstName,
      mayManage: routines(account, agentId).mayManage,
    });
  }
  const callWebhook: CallHandler = (request, response, note) => {
    note();
    request.resume();
    const { searchParams } = new URL(request.url ?? '', 'http://localhost');
    const [agentId, automationId] = [searchParams.get('agent') ?? '', searchParams.get('automation') ?? ''];
    const owner = accounts.all().find((account) => {
      const keys = attemptSync(() => keysOf(account, agentId, automationId));
      return keys.ok && keys.value.accepts(bearerOf(request.headers.authorization));
    });
    if (request.method !== 'POST') return answerJson(response, 405, { error: 'Use POST.' });
    if (!owner) return answerJson(response, 401, { error: 'That key doesn’t belong to this webhook.' });
    if (!routines(owner, agentId).own(automationId).isEnabled)
      return answerJson(response, 409, { error: 'The routine is paused.' });
    run(owner, agentId, automationId, 'webhook');
    answerJson(response, 202, {});
  };

  return {
    scripts: { Routines: { routine } },
    paths: { [ROUTINE_WEBHOOK_PATH]: callWebhook },
    commands: checkedCommands({
      getAgentAutomations: ({ id }, { account }) => inBox(account, id),
      listAllAutomations: (_, { account }) =>
        account.bots
          .all()
          .flatMap(({ id }) => inBox(account, id).map((automation) => ({ agentId: id, automation }))),
      setAgentAutomationEnabled({ id, automationId, isEnabled }, { account }) {
        routines(account, id).setEnabled(automationId, isEnabled);
        return inBox(account, id);
      },
      deleteAgentAutomation({ id, automationId }, { account }) {
        routines(account, id).remove(automationId);
        return inBox(account, id);
      },
      runAgentAutomationNow: ({ id, automationId }, { account }) => run(account, id, automationId, 'manual'),
      runAutomationWebhook: ({ id, automationId }, { account }) => run(account, id, automationId, 'webhook'),
      rerunAutomationFromCard: ({ id, ...card }, { account }) => ({ result: rerun(account, id, card) }),
      getAutomationWebhookCredential: ({ id, automationId }, { account }) => ({
        url: `https://hooks.example/${id}/${automationId}`,
        key: keysOf(account, id, automationId).ofBox(),
      }),
    }),
    methods: [
      backendMethods('OrvoBotService', TasksAndAutomationsMethods, {
        listOrvoBotAgentAutomations: ({ agentId }, context) =>
          ownRoutinesOnWire(routines(callerOf(context), agentId).list()),
        listOrvoBotAccountAutomations: ({ agentIds }, context) => ({
          agents: agentIds.map((agentId) =>
            callerOf(context).bots.find(agentId)
              ? { agentId, ...ownRoutinesOnWire(routines(callerOf(context), agentId).list()) }
              : { agentId, unavailable: true },
          ),
        }),
        setOrvoBotAgentAutomationEnabled({ agentId, automationId, isEnabled }, context) {
          const ofBot = routines(callerOf(context), agentId);
          ofBot.setEnabled(automationId, isEnabled);
          return ownRoutinesOnWire(ofBot.list());
        },
        deleteOrvoBotAgentAutomation({ agentId, automationId }, context) {
          const ofBot = routines(callerOf(context), agentId);
          ofBot.remove(automationId);
          return ownRoutinesOnWire(ofBot.list());
        },
        runOrvoBotAgentAutomationNow({ agentId, automationId }, context) {
          run(callerOf(context), agentId, automationId, 'manual');
          return {};
        },
        rerunOrvoBotAgentAutomationFromCard(card, context) {
          const results = {
            started: Rerun.STARTED,
            already_rerun: Rerun.ALREADY_RERUN,
            not_offered: Rerun.NOT_OFFERED,
          };
          return { result: results[rerun(callerOf(context), card.agentId, card)] };
        },
        issueOrvoBotAutomationWebhookKey: ({ agentId, automationId }, context) => ({
          key: keysOf(callerOf(context), agentId, automationId).issue(),
        }),

        listOrvoBotAgentRoutines({ agentId }, context) {
          const bot = callerOf(context).bots.require(agentId);
          if (bot.runsOn !== 'server') throw new Refused('conflict', 'The box keeps this Bot’s routines.');
          const all = routines(callerOf(context), agentId).ofEverybody();
          return {
            routines: all.map((kept) => forTeamList(context, agentId, kept)),
            routinePolicy: routinePolicyOf(bot),
          };
        },
        setOrvoBotAgentRoutineEnabled({ agentId, automationId, isEnabled }, context) {
          const changed = routines(callerOf(context), agentId).setEnabled(automationId, isEnabled);
          return { routine: forTeamList(context, agentId, changed) };
        },
        setOrvoBotAgentRoutineForTeam({ agentId, automationId, forTeam }, context) {
          const changed = routines(callerOf(context), agentId).setForTeam(automationId, forTeam);
          return { routine: forTeamList(context, agentId, changed) };
        },
      }),
      backendMethods('OrvoBotService', AgentsMethods, {
        setOrvoBotAgentAllowCollaboratorAutomationCreation({ id, allow }, context) {
          const { owner, bot } = requireBotFor(callerOf(context), id, 'manage');
          owner.bots.edit(bot.id, { allowsCollaboratorRoutines: allow });
          return { routinePolicy: routinePolicyOf(bot) };
        },
      }),
    ],
  };
}
