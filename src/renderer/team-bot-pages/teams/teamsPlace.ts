import { createContext } from 'react';
import type { TeamsTenant } from '../../../contracts/host/teamsApp.ts';
import type { TeamsAppSession } from '../../client/teams-app/session.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { useRequiredContext } from '../../platform/ui-kit/state/requiredContext.ts';
import { text } from './messages.ts';

interface TeamsPlace {
  agentName: string;
  /** The team that the Bot belongs to. */
  teamName: string;
  session: TeamsAppSession;
  canManage: boolean;
  close(): void;
}

export const TeamsPlaceContext = createContext<TeamsPlace | null>(null);
export const useTeamsPlace = () => useRequiredContext(TeamsPlaceContext, 'A step', 'TeamsAppDialog');

/** The organization's name, for use within a sentence. */
export function useOrganization(tenant: TeamsTenant | null | undefined): string {
  const say = useTranslate();
  return tenant?.displayName ?? say(text.organization);
}
