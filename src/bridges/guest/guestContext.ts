import type { GuestChannels } from '../../desktop-runtime/contract/guests.ts';
import { type Clock, realClock } from '../../foundation/clock.ts';
import { errorMessage } from '../../foundation/errors/errorText.ts';
import type { Value } from '../../foundation/ports/value.ts';
import type { pageOperations } from './in-page/operations.ts';

type Operations = typeof pageOperations;

export interface GuestBridgeDeps {
  getChannel(): Omit<GuestChannels, 'inPage'> | undefined;
  getMainWorld(): Pick<GuestChannels, 'inPage'> | undefined;
  getErrorMessage?(error: unknown): string;
  processOutput?: { warn(message: string, detail: string): void };
  clock?: Clock;
}

/** What the features of the bridge work with. None of it throws into the page: a failure is a warning. */
export interface GuestContext {
  channel: ReturnType<GuestBridgeDeps['getChannel']>;
  clock: Clock;
  warn(warning: string, error: unknown): void;
  /** Each step fails alone. */
  guard(warning: string, step: () => void): void;
  send(warning: string, channel: string, value: Value): void;
  onFlag(channel: string, fn: (isOn: boolean) => void): void;
  /** Begins at once. The answer comes from the page, so it can't be trusted. It is undefined after a failure. */
  inPage<Name extends keyof Operations>(
    warning: string,
    name: Name,
    ...args: Parameters<Operations[Name]>
  ): Promise<unknown>;
}

export function createGuestContext(deps: GuestBridgeDeps): GuestContext {
  const { getErrorMessage = errorMessage, processOutput = console, clock = realClock } = deps;
  const channel = deps.getChannel();
  const warn = (warning: string, error: unknown) => processOutput.warn(warning, getErrorMessage(error));
  const guard: GuestContext['guard'] = (warning, step) => {
    try {
      step();
    } catch (error) {
      warn(warning, error);
    }
  };
  return {
    channel,
    clock,
    warn,
    guard,
    send: (warning, name, value) => guard(warning, () => channel?.note(name, value)),
    onFlag: (name, fn) => void channel?.onTold(name, (value) => typeof value === 'boolean' && fn(value)),
    async inPage(warning, name, ...args) {
      try {
        return await deps.getMainWorld()?.inPage(name, args);
      } catch (error) {
        return warn(warning, error);
      }
    },
  };
}
