import type { Machine } from '../../../../contracts/host/machines.ts';

/** A fact is undefined until it has been read. */
export interface ReadinessFacts {
  hasMessages: boolean;
  isGroupUnconfirmed: boolean;
  machines: readonly Machine[] | undefined;
  isMessagesOn: boolean | undefined;
  isSendingOn: boolean | undefined;
  automation: string | undefined;
  readFailed: boolean;
}

export type MacReadiness =
  | { kind: 'ready'; machine: Machine }
  | { kind: 'checking' | 'read-failed' }
  | {
      kind:
        | 'not-on-mac'
        | 'group-unconfirmed'
        | 'mac-offline'
        | 'messages-off'
        | 'send-off'
        | 'automation-missing';
    };

/** Whether this computer can send a text, or else the first thing that stands in the way. */
export function macReadinessOf(facts: ReadinessFacts): MacReadiness {
  if (!facts.hasMessages) return { kind: 'not-on-mac' };
  if (facts.isGroupUnconfirmed) return { kind: 'group-unconfirmed' };
  const unread = { kind: facts.readFailed ? 'read-failed' : 'checking' } as const;
  if (!facts.machines) return unread;
  const machine = facts.machines.find(({ isCurrent }) => isCurrent);
  if (!machine?.connected) return { kind: 'mac-offline' };
  const switches = [
    [facts.isMessagesOn, 'messages-off'],
    [facts.isSendingOn, 'send-off'],
    [facts.automation === undefined ? undefined : facts.automation === 'granted', 'automation-missing'],
  ] as const;
  for (const [isOn, kind] of switches) if (!isOn) return isOn === undefined ? unread : { kind };
  return { kind: 'ready', machine };
}
