import type { Handle } from '../../foundation/clock.ts';
import type { DelayPolicy } from '../../foundation/timing/delay.ts';

type Role =
  | { kind: 'serving' }
  /** The gateway answers until the timer fires. */
  | { kind: 'recovering'; timer: Handle }
  /** The gateway answers for as long as this coordinator lives. */
  | { kind: 'retired' };

/** Whether the tail also answers for the Bots in the box, whose transcripts the gateway has, too. */
export interface LegacyRole extends Handle {
  mayServe(): boolean;
  /** Whether the tail answers at present. The pages are told, so that only one source speaks at a time. */
  isServing(): boolean;
  noteConnected(): void;
  fallBack(reason: string, options: { isRecoverable: boolean }): void;
}

export function createLegacyRole(deps: {
  recovery: DelayPolicy;
  onActiveChange(isActive: boolean): void;
  onFallenBack(): void;
  onRecovered(): void;
  log(line: string): void;
}): LegacyRole {
  let role: Role = { kind: 'serving' };
  let isServing = false;
  const announce = (serves: boolean) => {
    if (serves === isServing) return;
    isServing = serves;
    deps.onActiveChange(serves);
  };
  const recover = () => {
    role = { kind: 'serving' };
    deps.onRecovered();
  };
  const leave = () => {
    if (role.kind === 'recovering') role.timer.dispose();
  };

  return {
    mayServe: () => role.kind === 'serving',
    isServing: () => isServing,
    noteConnected() {
      if (role.kind === 'serving') announce(true);
    },
    fallBack(reason, { isRecoverable }) {
      if (role.kind === 'retired' || (role.kind === 'recovering' && isRecoverable)) return;
      leave();
      role = isRecoverable ? { kind: 'recovering', timer: deps.recovery.arm(recover) } : { kind: 'retired' };
      const until = isRecoverable ? 'until recovery' : "for the rest of this coordinator's life";
      deps.log(`server transcript tail falling back to the gateway for BOX agents ${until}: ${reason}`);
      announce(false);
      deps.onFallenBack();
    },
    dispose: leave,
  };
}
