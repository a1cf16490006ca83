import type { CloudArea, CloudParts } from '../parts.ts';
import { appMethods } from './appMethods.ts';
import { createTeamsPages } from './teamsPages.ts';

/** The apps by which Bots answer in Microsoft Teams. */
export function teamsAppArea(parts: CloudParts): CloudArea {
  const pages = createTeamsPages(parts);
  return {
    methods: [appMethods(parts, pages)],
    pages: pages.pages,
    gates: { orvo_bot_team_integration_enabled: parts.habits.newAccounts.bots === 'everyday' },
  };
}
