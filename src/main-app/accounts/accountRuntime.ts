import { reportDesktopEdgeFailure } from '../../foundation/errors/edgeFailures.ts';
import type { AuthStatus } from '../../contracts/host/authStatus.ts';
import type { Clock } from '../../foundation/clock.ts';
import { createDeadlinePolicy } from '../../foundation/timing/deadline.ts';
import { createStaleGuard } from '../../foundation/tasks/staleGuard.ts';
import type { MessagesMirror } from './messagesMirror.ts';
import type { TeamAdminSettings, TeamPolicy } from './enforceTeamPolicy.ts';

/** Keeps what the host holds for the signed-in account in step with the sign-in. */
export interface AccountRuntime {
  observe(status: AuthStatus): void;
  /** Resolves once all that followed from the last status is done, or takes too long to wait for. */
  whenIdle(): Promise<void>;
  /** Whether the user can invite members to the given team, or else to the selected one. */
  readViewerCanInviteMembers(teamId?: number): Promise<boolean>;
}

/** Part of the reaction waits for the box, which may never answer. */
const REACTION_TIMEOUT_MS = 10_000;

export function createAccountRuntime(deps: {
  teamPolicy: TeamPolicy;
  messages: MessagesMirror;
  readTeamAdminSettings(teamId: number): Promise<TeamAdminSettings>;
  /** Brings the computers' permissions under the team's ceiling. */
  resyncLocalToolPermissions(): Promise<void>;
  clock: Clock;
}): AccountRuntime {
  const { teamPolicy, messages } = deps;
  const reactions = createStaleGuard();
  const deadline = createDeadlinePolicy({
    name: 'account-reaction',
    timeoutMs: REACTION_TIMEOUT_MS,
    clock: deps.clock,
  });
  let reaction = Promise.resolve();

  const react = async (slot: string) => {
    const isStale = reactions.watch();
    const isNewest = messages.claimMessagesEnabledMirror();
    teamPolicy.start();
    const settings = await teamPolicy.load();
    if (settings && !isStale()) await deps.resyncLocalToolPermissions();
    if (!isStale()) await messages.mirror(slot, () => !isStale() && isNewest());
  };

  return {
    observe(status) {
      // The last account stays signed in until the new sign-in has ended, and at a start nothing is known yet.
      if (status.kind === 'logging-in') return;
      reactions.invalidate();
      if (status.kind === 'logged-out') teamPolicy.lift();
      if (status.kind === 'logged-out' || status.authId === undefined) return;
      const { authId } = status;
      reaction = deadline
        .run(() => react(authId))
        .catch((error: unknown) => reportDesktopEdgeFailure('mivren-auth', 'account-reaction', error));
    },
    async whenIdle() {
      let awaited;
      do {
        awaited = reaction;
        await awaited;
      } while (awaited !== reaction);
    },
    async readViewerCanInviteMembers(teamId) {
      if (teamId !== undefined) return (await deps.readTeamAdminSettings(teamId)).viewerCanInviteMembers;
      const settings = await teamPolicy.load();
      if (!settings) throw new Error('The team admin settings can’t be read');
      return settings.viewerCanInviteMembers;
    },
  };
}
