import type { SlackThreadRef } from '../../../../foundation/model/connectors/slackThread.ts';
import type { MacAppKey } from '../../mac-apps/macApps.ts';

/** The pages of the marketplace, apart from the first one and the list of what is installed. */
export type MarketplaceTarget =
  | { kind: 'search'; query: string }
  /** `fromQuery`: the search whose suggestion led there. */
  | { kind: 'category-filter'; filterKey: string; fromQuery?: string }
  | { kind: 'plugin-section'; sectionKey: string }
  | { kind: 'plugin'; entryId: string; intent?: 'connect'; slackThread?: SlackThreadRef }
  /** The same page, with its form open. */
  | { kind: 'setup'; entryId: string }
  | { kind: 'installed'; serverId: string }
  | { kind: 'bot'; botSlug: string }
  | { kind: 'skill'; workflowId: string }
  | { kind: 'custom-plugin'; pluginId?: string }
  | { kind: 'mac-app'; app: MacAppKey };

export function marketplaceTargetKey(target: MarketplaceTarget): string {
  switch (target.kind) {
    case 'search':
      return 'search';
    case 'category-filter':
      return target.filterKey;
    case 'plugin-section':
      return target.sectionKey;
    case 'plugin':
    case 'setup':
      return target.entryId;
    case 'installed':
      return target.serverId;
    case 'bot':
      return target.botSlug;
    case 'skill':
      return target.workflowId;
    case 'custom-plugin':
      return target.pluginId ?? 'new';
    case 'mac-app':
      return target.app;
  }
}
