import { clamp } from '../../foundation/clamp.ts';
import { TasksAndAutomationsMethods } from '../../proto/duzaziru/v1/tasks_and_automations_pb.js';
import { backendMethods, callerOf } from '../backend/methods.ts';
import { checkedCommands } from '../gateway/command.ts';
import type { CloudArea, CloudParts } from '../parts.ts';
import type { Script } from '../scripted-bot/turn.ts';
import { subagentsOf } from './subagents.ts';

const ERRANDS = ['Compare the prices', 'Read the reviews', 'Check the opening hours'];
/** The second takes twice as long, the third three times. */
const FIRST_TAKES_MS = 10_000;
const MOST_AT_ONCE = 500;

export function subagentArea({ clock }: CloudParts): CloudArea {
  const delegate: Script = async ({ account, prompt: { agentId, taskId }, rest, say }) => {
    const count = clamp(Math.round(Number(rest)) || ERRANDS.length, 1, MOST_AT_ONCE);
    const subagents = subagentsOf(account, agentId, clock.now());
    const tell = () => account.changes.tell({ kind: 'work', agentId, channel: 'subagents' });
    for (const [at, errand] of ERRANDS.entries()) {
      const takesMs = (at + 1) * FIRST_TAKES_MS;
      for (let one = at; one < count; one += ERRANDS.length)
        subagents.start(count > ERRANDS.length ? `${errand} (${one + 1})` : errand, taskId, takesMs);
      clock.schedule(takesMs + 50, tell);
    }
    tell();
    account.changes.tell({ kind: 'work', agentId, channel: 'agent-tasks-changed' });
    await say(
      'I’ve handed that to helpers, who need half a minute at most. In a thread, you can watch them work.',
    );
  };
  return {
    scripts: { Subagents: { delegate } },
    commands: checkedCommands({
      getSubagents: ({ id }, { account }) => subagentsOf(account, id, clock.now()).running(),
      getAsyncTasks: ({ id }, { account }) => subagentsOf(account, id, clock.now()).asyncTasks(),
    }),
    methods: [
      backendMethods('OrvoBotService', TasksAndAutomationsMethods, {
        listOrvoBotSubagents: ({ agentId }, context) => ({
          subagents: subagentsOf(callerOf(context), agentId, clock.now())
            .running()
            .map((one) => ({
              ...one,
              startedAtMs: BigInt(one.startedAtMs),
              freshUntilMs: BigInt(one.freshUntilMs),
            })),
        }),
      }),
    ],
  };
}
