import type { InstallBlockReason, PluginListing } from '../../../contracts/host/connectors.ts';
import { withoutAbsent } from '../../../foundation/withoutAbsent.ts';
import {
  type Plugin,
  PluginTeamAdminInstallBlockReason as BlockReason,
} from '../../../proto/duzaziru/v1/plugins_pb.js';
import { pluginFieldsFromJsonSchema } from './installFields.ts';

const BLOCK_REASONS = new Map<BlockReason, InstallBlockReason>([
  [BlockReason.MCP_ADMIN_POLICY, 'mcp_admin_policy'],
  [BlockReason.FIRST_PARTY_ALLOWLIST, 'first_party_allowlist'],
  [BlockReason.TEAM_LIST, 'team_list'],
  [BlockReason.SHAREPOINT_TEAM_ONLY, 'sharepoint_team_only'],
]);

const installBlockReasonName = (reason: BlockReason): InstallBlockReason =>
  BLOCK_REASONS.get(reason) ?? 'unknown';

const filled = <Item>(list: readonly Item[]): Item[] | undefined => (list.length > 0 ? [...list] : undefined);

export function toPluginListing(
  plugin: Plugin,
  of: {
    isPublicListed?: boolean;
    isFromPrivateMarketplace?: boolean;
    supersededRanks?: Record<string, number> | undefined;
  } = {},
): PluginListing {
  const { marketplace, publisher, teamAdminInstallBlockReason: blocked } = plugin;
  const { fields, unsupportedFieldKeys } = pluginFieldsFromJsonSchema(plugin.variables);
  const displayName = plugin.displayName || plugin.name;
  return {
    id: String(plugin.id),
    name: displayName,
    pluginName: plugin.name,
    displayName,
    description: plugin.description,
    category: plugin.tags[0] ?? '',
    repositoryUrl: plugin.repositoryUrl ?? '',
    websiteUrl: '',
    iconUrl: plugin.logoUrl ?? '',
    connectors: plugin.mcpServers.map(({ name }) => ({ name })),
    skills: plugin.skills.map(({ name, description }) => ({ name, ...withoutAbsent({ description }) })),
    ...withoutAbsent({
      categoryKey: plugin.curatedCategoryKeys[0],
      categoryKeys: filled(plugin.curatedCategoryKeys),
      fields: filled(fields),
      unsupportedFieldKeys: filled(unsupportedFieldKeys),
      marketplace: marketplace && {
        id: String(marketplace.id),
        name: marketplace.name,
        displayName: marketplace.displayName || marketplace.name,
        ...withoutAbsent({ teamId: marketplace.teamId }),
      },
      isPublicListed: of.isPublicListed || undefined,
      publisher: publisher && {
        name: publisher.name,
        displayName: publisher.name,
        ...(publisher.ownerUserId > 0 && { userId: publisher.ownerUserId }),
      },
      popularityRank: plugin.popularityRank,
      fromPrivateMarketplace: of.isFromPrivateMarketplace || undefined,
      listingSupersededPopularityRanks: of.supersededRanks,
      teamAdminInstallBlocked: blocked ? true : undefined,
      teamAdminInstallBlockReason: blocked ? installBlockReasonName(blocked) : undefined,
      accountUnavailable: plugin.accountUnavailableReason === undefined ? undefined : true,
    }),
  };
}
