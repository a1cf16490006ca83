import { isOneOf, isUnknownRecord } from '../../../foundation/validate/records.ts';
import { LEAST_CHAT_WIDTH } from './columnWidths.ts';

export interface SidebarLayout {
  expandedWidth: number;
  isCollapsed: boolean;
}

/** The simpler sidebars, for one Bot or a few. */
export type SidebarTier = 'solo' | 'few';
export type SidebarMode = 'expanded' | 'rail' | 'hidden';

/** What the user last chose for a simpler sidebar. It holds only in the tier that it was made in. */
export type EasySidebarChoice =
  { tier: 'solo'; mode: 'rail' | 'hidden' } | { tier: 'few'; mode: 'rail' | 'expanded' };

export function readEasySidebarChoice(value: unknown): EasySidebarChoice | null {
  if (!isUnknownRecord(value)) return null;
  const { tier, mode } = value;
  if (tier === 'solo' && isOneOf(['rail', 'hidden'], mode)) return { tier, mode };
  return tier === 'few' && isOneOf(['rail', 'expanded'], mode) ? { tier, mode } : null;
}

export function sidebarModeOf(
  tier: SidebarTier | null,
  layout: SidebarLayout,
  choice: EasySidebarChoice | null,
): SidebarMode {
  if (tier === null) return layout.isCollapsed ? 'rail' : 'expanded';
  if (choice?.tier === tier) return choice.mode;
  return tier === 'solo' ? 'hidden' : 'rail';
}

/** What to store for a request in a tier. The stored `isCollapsed` stays the plain sidebar's, for when it is back. */
export const layoutInTier = (
  tier: SidebarTier,
  stored: SidebarLayout,
  requested: SidebarLayout,
): { layout: SidebarLayout; choice: EasySidebarChoice | null } => ({
  layout: { ...stored, expandedWidth: requested.expandedWidth },
  choice: tier === 'few' ? { tier, mode: requested.isCollapsed ? 'rail' : 'expanded' } : null,
});

/** A window that is too narrow for sidebar and chat shows the sidebar collapsed, whatever the layout says. */
export const isSidebarShownCollapsed = (layout: SidebarLayout, windowWidth: number): boolean =>
  layout.isCollapsed || windowWidth - layout.expandedWidth < LEAST_CHAT_WIDTH;
