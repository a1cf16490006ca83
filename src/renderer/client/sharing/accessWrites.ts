import type { AccessEntry, AgentAccess, SharingRefusal } from '../../../contracts/host/botAccess.ts';

export interface AccessWrite {
  entries: AccessEntry[];
  expectedStateToken: string;
}

export type AccessWriteResult =
  | { kind: 'updated'; access: AgentAccess }
  | { kind: 'skipped' | 'changed' | 'unavailable' | 'unsettled' }
  | SharingRefusal;

/** The writes to one Bot's access list. They take turns, so each sees what the one before it left. */
export interface AccessCommands {
  /** Undefined when the list can't be read. */
  loaded(): Promise<AgentAccess | undefined>;
  /** `plan` gets the newest list that this window knows, and gives null to write nothing. */
  update(
    plan: (current: AgentAccess) => AccessWrite | null,
    options: { resendsUnsettled: boolean },
  ): Promise<AccessWriteResult>;
  resendUnsettled(): Promise<AccessWriteResult>;
  isWriting(): boolean;
}
