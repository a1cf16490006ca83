import type { MessageInitShape } from '@bufbuild/protobuf';
import { attemptSync } from '../../../foundation/attemptSync.ts';
import type { ShellArgs } from '../../../proto/duzaziru/v1/agent_tools_pb.js';
import type { ShellStreamSchema } from '../../../proto/duzaziru/v1/exec_protocol_pb.js';
import type { RequestContext } from '../context.ts';
import type { Answer } from '../execManager.ts';
import { EXECUTOR_NAMES } from '../names.ts';
import type { BackgroundShells } from './backgroundShells.ts';
import type { OutputFile, OutputFiles } from '../../shell/outputFiles.ts';
import type { ShellExecutor } from './shellExecutor.ts';

/** How much output is sent, and kept in memory for the file that takes over beyond it. */
const SENT_BYTES = { usual: 1024 * 1024, most: 8 * 1024 * 1024 };

const streamAnswer = (event: MessageInitShape<typeof ShellStreamSchema>['event']): Answer => ({
  case: 'shellStream',
  value: { event },
});

/** The shortest of those that are set. */
function limitOf(...limitsMs: (number | undefined)[]): number | undefined {
  const set = limitsMs.filter((ms): ms is number => ms !== undefined && ms > 0);
  return set.length > 0 ? Math.min(...set) : undefined;
}

export class ShellStreamExecutor {
  readonly #shell: ShellExecutor;
  readonly #background: BackgroundShells;
  readonly #outputFiles: OutputFiles;

  constructor(shell: ShellExecutor, background: BackgroundShells, outputFiles: OutputFiles) {
    this.#shell = shell;
    this.#background = background;
    this.#outputFiles = outputFiles;
  }

  async *execute(parent: RequestContext, args: ShellArgs): AsyncIterable<Answer> {
    const context = parent.withName(EXECUTOR_NAMES.shellStreamExecutor);
    const command = {
      command: args.command,
      workingDirectory: args.workingDirectory,
      policy: args.requestedSandboxPolicy,
    };
    if (args.isBackground) {
      const start = await this.#background.start(context, {
        ...command,
        timeoutMs: limitOf(args.hardTimeout),
      });
      return yield streamAnswer(
        start.kind === 'started'
          ? { case: 'backgrounded', value: start.shell }
          : { case: 'rejected', value: { reason: start.reason } },
      );
    }

    const timeoutMs = limitOf(args.timeout, args.hardTimeout);
    const threshold = Math.min(
      Number(args.fileOutputThresholdBytes ?? 0) || SENT_BYTES.usual,
      SENT_BYTES.most,
    );
    const overflow = createOverflow(threshold, () => this.#outputFiles.create(context.owner));
    try {
      for await (const event of this.#shell.execute(context, {
        ...command,
        timeoutMs,
        signal: context.signal,
        isBackground: false,
      })) {
        if (event.kind === 'blocked')
          yield streamAnswer({ case: 'rejected', value: { reason: event.reason } });
        if (event.kind === 'output') {
          const verdict = overflow.take(event.text);
          if (verdict === 'send') yield streamAnswer({ case: event.stream, value: { data: event.text } });
          if (verdict === 'lost')
            yield streamAnswer({
              case: 'stderr',
              value: { data: '\nThe output is too long, and no file could be made for the rest.\n' },
            });
        }
        if (event.kind === 'exit') {
          const { code, cwd, aborted, timedOut } = event;
          yield streamAnswer({
            case: 'exit',
            value: { code, cwd, aborted, timedOut, outputPath: overflow.file()?.path },
          });
        }
      }
    } finally {
      overflow.file()?.close();
    }
  }
}

/** Lets output be sent up to the threshold. Beyond it, all of the output goes into a file. */
function createOverflow(thresholdBytes: number, createFile: () => OutputFile) {
  let sent: string[] | undefined = [];
  let size = 0;
  let file: OutputFile | undefined;
  return {
    file: () => file,
    /** Gives `lost` once, when no file can be made. */
    take(text: string): 'send' | 'held' | 'lost' {
      if (!sent) {
        file?.append(text);
        return 'held';
      }
      sent.push(text);
      size += Buffer.byteLength(text);
      if (size <= thresholdBytes) return 'send';
      const made = attemptSync(createFile);
      file = made.ok ? made.value : undefined;
      file?.append(sent.join(''));
      sent = undefined;
      return file ? 'held' : 'lost';
    },
  };
}
