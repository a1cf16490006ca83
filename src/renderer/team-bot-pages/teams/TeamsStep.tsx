import type { ReactNode } from 'react';
import type { TeamsConnectStep } from '../../client/teams-app/step.ts';
import { AskAdminRole, ChooseTenant, Connecting, NotConnected, ReviewAccount } from './steps/connecting.tsx';
import { Installed, RemovedInTeams } from './steps/installed.tsx';
import { Busy, Failed, Unavailable } from './steps/trouble.tsx';
import { PendingAdminApproval, TeamsNotConnected } from './steps/waiting.tsx';

export function TeamsStep({ step }: { step: TeamsConnectStep }): ReactNode {
  switch (step.kind) {
    case 'idle':
    case 'loading':
    case 'installing':
    case 'updating':
    case 'removing':
    case 'disconnecting':
      return <Busy step={step} />;
    case 'unavailable':
      return <Unavailable step={step} />;
    case 'not_connected':
      return <NotConnected />;
    case 'ask_admin_role':
      return <AskAdminRole />;
    case 'connecting':
      return <Connecting step={step} />;
    case 'choose_tenant':
      return <ChooseTenant step={step} />;
    case 'review_account':
      return <ReviewAccount step={step} />;
    case 'pending_admin_approval':
      return <PendingAdminApproval step={step} />;
    case 'teams_not_connected':
      return <TeamsNotConnected step={step} />;
    case 'installed':
    case 'update_pending':
      return <Installed step={step} />;
    case 'removed_in_teams':
      return <RemovedInTeams step={step} />;
    case 'failed':
      return <Failed step={step} />;
  }
}
