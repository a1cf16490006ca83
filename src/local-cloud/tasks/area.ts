import { type AgentTaskRow, normalizeAgentListItem } from '../../foundation/model/bots/agentTaskList.ts';
import { messageLinkOf } from '../../foundation/model/links/referenceLinks.ts';
import { DraftsAndApprovalsMethods } from '../../proto/duzaziru/v1/drafts_and_approvals_pb.js';
import { TasksAndAutomationsMethods } from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import type { CloudAccount } from '../world/accounts.ts';
import { Refused } from '../world/refused.ts';
import { threadsOf } from './threads.ts';

const thread: Script = async (turn) => {
  const threads = threadsOf(turn.account, turn.prompt.agentId, turn.now());
  const { id, entryId } = threads.start(turn.rest || 'A side matter', { isRead: false });
  const [threadLink, messageLink] = [`orvobot://app/v1/thread?id=${id}`, messageLinkOf(`${id}/${entryId}`)];
  await turn.say(
    `I’ve started a thread for that: [the thread](${threadLink}), with [my first note](${messageLink}).`,
    { pieces: 1 },
  );
};

/** The backend only passes the request on, so the thread begins a little later. */
const BEGINS_AFTER_MS = 300;

const isOpen = ({ status }: AgentTaskRow) => status !== 'done';

/**
 * A Bot's threads. The backend lists those that are done only when asked to, and a call that changes a thread can't
 * ask.
 */
export function taskArea({ accounts, clock, habits }: CloudParts): CloudArea {
  const threads = (account: CloudAccount, agentId: string) => threadsOf(account, agentId, clock.now());
  const countUnread = (account: CloudAccount) =>
    account.changes.add((change) => {
      if (change.kind !== 'work' || change.channel !== 'agent-tasks-changed') return;
      const { list, listOfRoutines } = threads(account, change.agentId);
      const unread = [...list(), ...listOfRoutines()].filter(({ unreadEntryId }) => unreadEntryId);
      account.bots.change(change.agentId, { unreadThreadCount: unread.length });
    });
  accounts.all().forEach(countUnread);
  accounts.created.add(countUnread);
  return {
    gates: { tamb_tasks: habits.newAccounts.bots === 'everyday' },
    scripts: { Threads: { thread } },
    commands: checkedCommands({
      getAgentTasks: ({ agentId }, { account }) => ({
        tasks: threads(account, agentId).list().map(normalizeAgentListItem),
        automationTasks: threads(account, agentId).listOfRoutines().map(normalizeAgentListItem),
      }),
      markAgentTaskDone: ({ agentId, taskId }, { account }) =>
        threads(account, agentId).markDone(taskId).map(normalizeAgentListItem),
      markAgentTaskRead: ({ agentId, taskId, entryId }, { account }) =>
        threads(account, agentId).markRead(taskId, entryId).map(normalizeAgentListItem),
      setAgentTaskPinned: ({ agentId, taskId, isPinned }, { account }) =>
        threads(account, agentId).setPinned(taskId, isPinned).map(normalizeAgentListItem),
      createThreadFromMessage({ agentId, entryId }, { account }) {
        threads(account, agentId).startFrom(entryId)();
        return null;
      },
    }),
    methods: [
      backendMethods('OrvoBotService', TasksAndAutomationsMethods, {
        listOrvoBotAgentTasks({ agentId, includeRecentlyDone }, context) {
          const account = callerOf(context);
          // The box has the threads of its own Bots.
          if (account.bots.require(agentId).runsOn === 'box')
            throw new Refused('not-found', 'This Bot lives in the box.');
          const { list, listOfRoutines } = threads(account, agentId);
          const isAskedFor = (row: AgentTaskRow) => includeRecentlyDone || isOpen(row);
          return {
            tasks: list().filter(isAskedFor),
            automationTasks: listOfRoutines().filter(isAskedFor),
          };
        },
        markOrvoBotAgentTaskDone: ({ agentId, taskId }, context) => ({
          tasks: threads(callerOf(context), agentId).markDone(taskId).filter(isOpen),
        }),
        markOrvoBotAgentTaskRead: ({ agentId, taskId, entryId }, context) => ({
          tasks: threads(callerOf(context), agentId).markRead(taskId, entryId).filter(isOpen),
        }),
        setOrvoBotAgentTaskPinned: ({ agentId, taskId, pinned }, context) => ({
          tasks: threads(callerOf(context), agentId).setPinned(taskId, pinned).filter(isOpen),
        }),
      }),
      backendMethods('OrvoBotService', DraftsAndApprovalsMethods, {
        createOrvoBotThreadFromMessage({ agentId, entryId }, context) {
          const begin = threads(callerOf(context), agentId).startFrom(entryId);
          clock.schedule(BEGINS_AFTER_MS, begin);
          return {};
        },
      }),
    ],
  };
}
