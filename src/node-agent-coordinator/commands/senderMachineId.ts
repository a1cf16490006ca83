import { type Clock, realClock } from '../../foundation/clock.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';

/** The id of this computer, which the host pushes some time after the start. */
export interface SenderMachineIdCell {
  accept(text: string): void;
  /** Waits for the first push, once and not for long: a prompt goes out without the id rather than not at all. */
  read(): Promise<string | undefined>;
}

export function createSenderMachineIdCell(deps: {
  log(line: string): void;
  clock?: Clock;
}): SenderMachineIdCell {
  const { log, clock = realClock } = deps;
  const firstPush = createDeadlinePolicy({ name: 'sender-machine-id-first-push', timeoutMs: 2_000, clock });
  const arrived = Promise.withResolvers<void>();
  let machineId: string | undefined;
  let firstWait: Promise<void> | undefined;
  let isWaitOver = false;

  const waitOnce = async () => {
    try {
      await firstPush.run(() => arrived.promise);
    } catch (failure) {
      log(`sendPrompt goes out without a machine id (${errorMessage(failure)})`);
    }
    isWaitOver = true;
  };
  return {
    accept(text) {
      const id = text.trim();
      if (id === '') return;
      machineId = id;
      arrived.resolve();
    },
    async read() {
      if (machineId === undefined && !isWaitOver) await (firstWait ??= waitOnce());
      return machineId;
    },
  };
}
