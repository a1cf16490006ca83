import { create, type MessageInitShape, toJson } from '@bufbuild/protobuf';
import { ExecServerMessageSchema } from '../../proto/duzaziru/v1/exec_protocol_pb.js';
import { SandboxPolicy_Type } from '../../proto/duzaziru/v1/agent_tools_pb.js';
import type { CloudParts } from '../parts.ts';
import type { Script, Turn } from '../scripted-bot/turn.ts';
import type { ComputerLine } from './computer.ts';
import { type Errand, request, runErrand } from './errand.ts';
import type { Outcome } from './outcome.ts';

const exec =
  (message: MessageInitShape<typeof ExecServerMessageSchema>['message']): Errand['frame'] =>
  (consent) => {
    const known = toJson(ExecServerMessageSchema, create(ExecServerMessageSchema, { message }));
    // A newer agent sends fields that a computer doesn't know. The computer has to run the request all the same.
    const serverMessageJson = JSON.stringify(Object.assign({ agentRevision: { build: 1 } }, known));
    return { case: 'exec', value: { serverMessageJson, ...consent } };
  };

/** Such as "confined in notes: ls". */
function commandErrand(words: string): Errand {
  const [, confined, workingDirectory, command = ''] =
    /^(confined\s+)?(?:in (\S+): )?(.*)$/s.exec(words || 'ls') ?? [];
  const requestedSandboxPolicy = confined ? { type: SandboxPolicy_Type.WORKSPACE_READWRITE } : undefined;
  const value = { command, workingDirectory, closeStdin: true, requestedSandboxPolicy };
  return {
    action: 'run-command',
    target: command,
    workingDirectory,
    isConfined: requestedSandboxPolicy !== undefined,
    frame: exec({ case: 'shellStreamArgs', value }),
  };
}

const lookErrand = (path: string): Errand =>
  /[./]$/.test(path)
    ? { action: 'list-directory', target: path, frame: exec({ case: 'lsArgs', value: { path } }) }
    : {
        action: 'read-file',
        target: path,
        frame: (consent) => ({ case: 'download', value: { path, ...consent } }),
      };

const putErrand = (path: string, text: string): Errand => ({
  action: 'write-file',
  target: path,
  frame: (consent) => ({ case: 'upload', value: { path, data: Buffer.from(text), ...consent } }),
});

function tell(turn: Turn, outcome: Outcome | undefined, summary: (outcome: Outcome) => string) {
  if (!outcome) return undefined;
  const { failure, output } = outcome;
  const isShown = output.trim() !== '' && !output.includes('\0');
  const block = isShown ? `\n\n${output.trimEnd().replaceAll(/^/gm, '    ')}` : '';
  return turn.say(`${failure === undefined ? summary(outcome) : `That didn’t work. ${failure}`}${block}`, {
    pieces: 1,
  });
}

const PATIENCE_MS = 15_000;
const LOOK_EVERY_MS = 50;

class ComputerIsAway extends Error {}

const sayingIfAway =
  (script: Script): Script =>
  async (turn) => {
    try {
      await script(turn);
    } catch (error) {
      if (!(error instanceof ComputerIsAway)) throw error;
      await turn.say('I can’t reach your computer. It may be off, or closed to Bots.', { pieces: 1 });
    }
  };

export function computerScripts(
  parts: CloudParts,
  lines: Record<'own' | 'backend', (turn: Turn, machineId?: string) => ComputerLine | undefined>,
): Record<string, Script> {
  /** Right after a sign-in the daemon is still starting. */
  const waitFor = async (kind: keyof typeof lines, turn: Turn, machineId = turn.prompt.machineId) => {
    for (let waitedMs = 0; waitedMs < PATIENCE_MS; waitedMs += LOOK_EVERY_MS) {
      const line = lines[kind](turn, machineId);
      if (line) return line;
      await turn.wait(LOOK_EVERY_MS);
    }
    throw new ComputerIsAway();
  };
  const errand = (make: (turn: Turn) => Errand, summary: (outcome: Outcome) => string): Script =>
    sayingIfAway(async (turn) =>
      tell(
        turn,
        await runErrand(make(turn), {
          ...parts,
          turn,
          findLine: (machineId) => waitFor('own', turn, machineId),
        }),
        summary,
      ),
    );
  const toolsOf = ({ hello }: ComputerLine) => hello?.capabilities?.mobileLocalTools ?? [];

  return {
    run: errand(
      ({ rest }) => commandErrand(rest),
      ({ exitCode }) => `It ended with code ${exitCode}.`,
    ),
    look: errand(
      ({ rest }) => lookErrand(rest || '.'),
      ({ byteCount }) => (byteCount > 0 ? `It has ${byteCount} bytes.` : 'Here is what I found.'),
    ),
    put: errand(
      ({ rest, speaker }) => putErrand(rest || 'greetings.txt', `Greetings from ${speaker.name}.\n`),
      () => 'It’s written.',
    ),
    tools: sayingIfAway(async (turn) => {
      const line = await waitFor('backend', turn);
      const tools = toolsOf(line).map(({ toolId, state }) => `\n- \`${toolId}\`: ${state}`);
      await turn.say(
        `${line.hello?.label} offers commands and files${tools.length > 0 ? `, and:\n${tools.join('')}` : '.'}`,
      );
    }),
    vault: sayingIfAway(async (turn) => {
      const line = await waitFor('backend', turn);
      const tool = toolsOf(line).find(({ toolId }) => /obsidian/.test(toolId) && /read/.test(toolId));
      if (!tool) return turn.say('No vault of notes is chosen on your computer.');
      const value = {
        toolId: tool.toolId,
        inputJson: JSON.stringify({ query: turn.rest }),
        conversationId: turn.prompt.agentId,
      };
      await tell(
        turn,
        await request(line, { case: 'localTool', value }, turn.signal),
        () => 'Here is what I found.',
      );
    }),
  };
}
