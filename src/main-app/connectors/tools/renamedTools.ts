import { isCommandServer } from '../../../foundation/mcp/mcpConfig.ts';
import type { ToolPermissionLevel } from '../../../foundation/model/connectors/toolPermissions.ts';
import { ownMember } from '../../../foundation/validate/records.ts';
import type { FeatureGates } from '../../accounts/backend/backendAccess.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';

/** The gates that decide which rows of the table hold, and how far. */
export interface ToolRuleGates {
  googleEditorsRenamedToolRules(): boolean;
  /** Whether a tool is also ruled by those old ones that were split in two. */
  stampsReachedToolRules(): boolean;
}

export const toolRuleGates = (gates: Pick<FeatureGates, 'checkFeatureGate'>): ToolRuleGates => ({
  googleEditorsRenamedToolRules: () => gates.checkFeatureGate('rest_mcp_google_editors_route'),
  stampsReachedToolRules: () => gates.checkFeatureGate('rest_mcp_drive_route', { disableExposureLog: true }),
});

export interface RenamedTools {
  gate?: 'googleEditorsRenamedToolRules';
  renamedTo: Readonly<Record<string, string>>;
  /** Some old tools were split in two. */
  standIns?: Readonly<Record<string, string>>;
  readOnlyTargets: readonly string[];
}

const gate = 'googleEditorsRenamedToolRules';

/** Settings that the user made under a tool's old name still hold for what it has become. */
export const mcpToolRenameRules: Readonly<Record<string, RenamedTools>> = {
  'google-drive': {
    renamedTo: {
      search_files: 'search',
      read_file_content: 'read_file',
      download_file_content: 'download_file',
    },
    readOnlyTargets: ['search', 'read_file', 'download_file'],
  },
  'google-docs': {
    gate,
    renamedTo: { read_doc: 'read_document', get_document: 'read_document', update_doc: 'batch_update' },
    readOnlyTargets: ['read_document'],
  },
  'google-sheets': {
    gate,
    renamedTo: {
      get_values: 'read_range',
      update_values: 'write_range',
      update_formulas: 'write_range',
      batch_update_values: 'write_range',
      insert_dimension: 'insert_rows_or_columns',
      update_spreadsheet: 'batch_update',
    },
    readOnlyTargets: ['read_range'],
  },
  'google-slides': {
    gate,
    renamedTo: {
      read_slide_page: 'read_slide',
      read_slide_page_thumbnail: 'get_slide_thumbnail',
      update_presentation: 'batch_update',
    },
    standIns: { read_slide_page: 'read_slide_layout' },
    readOnlyTargets: ['read_slide', 'get_slide_thumbnail'],
  },
};

/** The row for a server, by its address. */
export function renamedToolsOf(
  server: Pick<McpDisplayServer, 'config'> | null,
  gates: ToolRuleGates,
): RenamedTools | undefined {
  const url = server?.config && !isCommandServer(server.config) ? URL.parse(server.config.url) : null;
  const [, slug = ''] = /^\/rest-mcp\/([a-z][a-z-]*)\/mcp\/?$/.exec(url?.pathname ?? '') ?? [];
  const rules = ownMember(mcpToolRenameRules, slug);
  return rules?.gate && !gates[rules.gate]() ? undefined : rules;
}

export const oldNamesOf = (tool: string, rules: RenamedTools | undefined): string[] =>
  Object.keys(rules?.renamedTo ?? {}).filter(
    (old) => rules?.renamedTo[old] === tool || rules?.standIns?.[old] === tool,
  );

export interface ServerToolRules {
  disabled: readonly string[];
  tools?: Readonly<Record<string, ToolPermissionLevel>> | undefined;
}

const RANK: Readonly<Record<ToolPermissionLevel, number>> = {
  auto_review: 0,
  always_allow: 0,
  needs_approval: 1,
  blocked: 2,
};

export const isStricter = (level: ToolPermissionLevel, than: ToolPermissionLevel): boolean =>
  RANK[level] > RANK[than];

/** Of all levels set for a tool, under any of its names, the strictest holds. */
export function levelOfTool(
  names: readonly string[],
  { disabled, tools = {} }: ServerToolRules,
): ToolPermissionLevel | undefined {
  const levels = names.flatMap((name) => {
    const level = disabled.includes(name) ? 'blocked' : ownMember(tools, name);
    return level ? [level] : [];
  });
  return levels.reduce<ToolPermissionLevel | undefined>(
    (strictest, level) => (strictest && RANK[strictest] >= RANK[level] ? strictest : level),
    undefined,
  );
}
