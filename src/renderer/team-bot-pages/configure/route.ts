import type { TeamBotPanel } from '../../client/shellActions.ts';

export const CONFIGURE_TABS = ['tools', 'skills', 'memories', 'automations', 'analytics'] as const;
export type ConfigureTab = (typeof CONFIGURE_TABS)[number];

export type ToolPanel = Exclude<TeamBotPanel, 'details'>;
/** What is asked for: the dialog as such, one of its tools as a detail, or a panel by its name. */
export type RequestedPanel = ToolPanel | { details: ToolPanel | null } | null;

export interface ConfigureRoute {
  tab: ConfigureTab;
  /** What opens over the tab. */
  detail?: ToolPanel;
}

/** Where the dialog opens. */
export function configureRouteOf(panel: RequestedPanel): ConfigureRoute {
  if (panel === 'skills') return { tab: 'skills' };
  // A row of the tools says how the Bot stands in Microsoft Teams.
  if (panel === null || panel === 'teams') return { tab: 'tools' };
  const detail = typeof panel === 'string' ? panel : panel.details;
  return detail === null ? { tab: 'tools' } : { tab: 'tools', detail };
}
