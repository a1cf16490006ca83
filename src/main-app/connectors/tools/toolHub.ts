import { create } from '@bufbuild/protobuf';
import type { Clock } from '../../../foundation/clock.ts';
import { errorMessage } from '../../../foundation/errors/errorText.ts';
import { ORVO_BOT_TOOL_NAMES } from '../../../foundation/model/bots/botToolNames.ts';
import type { TrackedDesktopSettingsStore } from '../../../main-core/settings/trackedSettingsStore.ts';
import type { ReadTambMcpResourceResponse } from '../../../proto/duzaziru/v1/connectors_pb.js';
import { type McpResult, McpResultSchema } from '../../../proto/duzaziru/v1/mcp_calls_pb.js';
import type { BackendMcpExec } from '../backendMcpExec.ts';
import type { BoxMcpPort } from '../boxMcpPort.ts';
import type { AccountServers } from '../registry/accountServers.ts';
import type { DefinitionSource } from '../registry/definitionSource.ts';
import { holdsCredential, isTurnedOff } from '../registry/displayRows.ts';
import type { McpDisplayServer } from '../registry/displayServer.ts';
import type { ReportListing } from '../registry/listingReports.ts';
import { reportMcpFailure } from '../reportMcpFailure.ts';
import { renamedToolsOf, type ToolRuleGates } from './renamedTools.ts';
import { createBoxConfig } from './boxConfig.ts';
import { createDiscovery, isCommandRow, type McpToolListing } from './discovery.ts';
import type { ListedServer, McpTool, McpToolCall } from './mcpTool.ts';
import { repairArguments } from './repairArguments.ts';
import { textItem } from './resultImages.ts';
import { createToolLevels, type ToolSettings } from './toolLevels.ts';
import { createToolListing } from './toolListing.ts';

export interface ToolHubDeps {
  accountServers: Pick<AccountServers, 'last' | 'read'>;
  definitions: DefinitionSource;
  backend: BackendMcpExec;
  box: BoxMcpPort;
  settings: ToolSettings &
    Pick<TrackedDesktopSettingsStore, 'getRawMcpCustomInstructionByServerId' | 'getRawMcpCustomInstruction'>;
  gates: ToolRuleGates & {
    /** Refuses the tools of a server that the user hasn't allowed yet, before anybody is asked. */
    needsGrantRowIdentity?(): boolean;
  };
  /** The first call of each server that went well, and the first that failed. */
  onFirstCall?(call: { server: McpDisplayServer | undefined; outcome: 'ok' | 'failed' }): void;
  reportListing: ReportListing;
  clock: Clock;
}

/** Whom a call is for. */
export interface CallIdentity {
  agentId: string;
}

const failed = (error: string): McpResult =>
  create(McpResultSchema, { result: { case: 'error', value: { error } } });

const unloadable = (error: unknown) =>
  `Could not load MCP servers onto Orvo Bot's computer: ${errorMessage(error)}`;

const ALLOW_TOOL = ORVO_BOT_TOOL_NAMES.AuthenticateMcpServer;

const MISSING_PLUGIN =
  "This plugin's files are not on Orvo Bot's computer yet, so its tools can't start. They load once the plugin finishes installing there, which can take longer while Orvo Bot's computer updates.";

export type McpToolHub = ReturnType<typeof createMcpToolHub>;

/** The host's one way to the tools of connectors: those with an address at the backend, the commands in the box. */
export function createMcpToolHub(deps: ToolHubDeps) {
  const { accountServers, definitions, backend, box, settings, gates } = deps;
  const boxConfig = createBoxConfig(box, definitions);
  const levelsOf = createToolLevels(settings, gates);
  const blocksOf = (row: McpDisplayServer) => {
    const { levelOf } = levelsOf(row);
    return (toolName: string) => levelOf(toolName) === 'blocked';
  };
  const reported = new Set<string>();

  async function listBoxTools(servers: readonly string[]): Promise<ListedServer[]> {
    await boxConfig.push();
    const missing = boxConfig.missingPluginFiles();
    const listed = await box.listTools(servers);
    const waiting = servers
      .filter((server) => missing.includes(server))
      .map(
        (serverIdentifier): ListedServer => ({
          serverIdentifier,
          rowServerIdentifier: serverIdentifier,
          status: 'error',
          statusDetail: MISSING_PLUGIN,
          tools: [],
        }),
      );
    return [...listed.filter((server) => !missing.includes(server.serverIdentifier)), ...waiting];
  }

  const listing = createToolListing(createDiscovery({ ...deps, listBox: listBoxTools }), deps);

  const findRow = async (identifier: string): Promise<McpDisplayServer | undefined> => {
    const { servers } = accountServers.last() ?? (await accountServers.read());
    // An account of a server has its identifier and its own key.
    const [rowIdentifier] = identifier.split('#');
    return servers.find((row) => row.serverIdentifier === rowIdentifier && !isTurnedOff(row));
  };

  async function routeToolCall(
    call: McpToolCall,
    row: McpDisplayServer | undefined,
    { agentId }: CallIdentity,
    mcpConfigJson: string | undefined,
  ): Promise<McpResult> {
    const { providerIdentifier } = call;
    if (mcpConfigJson === undefined && row?.needsGrant && gates.needsGrantRowIdentity?.()) {
      const next = holdsCredential(row)
        ? `This MCP server is installed but not allowed yet; call ${ALLOW_TOOL} so the user can allow it.`
        : `This MCP server is not connected yet; call ${ALLOW_TOOL} so the user can connect it.`;
      return failed(`MCP server "${providerIdentifier}" has no callable tools right now. ${next}`);
    }
    if (mcpConfigJson !== undefined || (row && !isCommandRow(row))) {
      const result = await backend.executeTool({ ...call, agentId, ...(mcpConfigJson && { mcpConfigJson }) });
      noteFirstToolCall(providerIdentifier, row, result);
      return result;
    }
    if (!row)
      return failed(
        `MCP server "${providerIdentifier}" is not available here. HTTP/SSE servers execute on the backend and stdio servers run on Orvo Bot's computer; this server is neither reachable nor supported in this context.`,
      );
    try {
      await boxConfig.push();
    } catch (error) {
      return failed(unloadable(error));
    }
    return box.executeTool({ ...call, agentId });
  }

  function noteFirstToolCall(
    identifier: string,
    server: McpDisplayServer | undefined,
    { result }: McpResult,
  ) {
    // A tool that says no has been reached all the same.
    const outcome = result.case === 'error' ? 'failed' : 'ok';
    const key = `${identifier} ${outcome}`;
    if (reported.has(key)) return;
    reported.add(key);
    deps.onFirstCall?.({ server, outcome });
  }

  return {
    /** With a configuration, the tools of its servers instead of the account's. */
    readToolListing: (mcpConfigJson?: string): Promise<McpToolListing> => listing.read(mcpConfigJson),
    /** Servers have changed, or somebody has signed in to one. */
    expireListing: listing.expire,
    /** It may be another box than before. */
    noteBoxConnected() {
      boxConfig.forget();
      listing.expire();
    },
    listBoxTools,
    /**
     * Empties the box's configuration once its last server has gone. Other changes are sent when the box is next asked,
     * which nobody does now.
     */
    async emptyBox() {
      if (boxConfig.wasPushed())
        await boxConfig.push().catch((error: unknown) => reportMcpFailure('box-config-reconcile', error));
    },
    levelsOf,
    /** Whether the user has switched the tool off. */
    blocksOf,
    /** By the tool's own hint, or by what is known of the tool that it has replaced. */
    isReadOnly: (row: McpDisplayServer, { name, annotations }: McpTool): boolean =>
      annotations?.readOnlyHint === true ||
      renamedToolsOf(row, gates)?.readOnlyTargets.includes(name) === true,

    /** Runs a tool unless the user has switched it off. Whatever goes wrong is told in the result, for the Bot. */
    async executeToolGuarded(
      call: McpToolCall,
      identity: CallIdentity,
      mcpConfigJson?: string,
    ): Promise<McpResult> {
      const { providerIdentifier, toolName } = call;
      const row = mcpConfigJson === undefined ? await findRow(providerIdentifier) : undefined;
      const serverName = row?.name ?? providerIdentifier;
      if (row && blocksOf(row)(toolName))
        return failed(`Tool "${toolName}" is disabled for "${serverName}".`);
      const tool = listing
        .last()
        ?.tools.find((one) => one.name === call.name && one.providerIdentifier === providerIdentifier);
      const args = call.argumentsRepaired ? call.args : repairArguments(call.args, tool?.inputSchema);
      const result = await routeToolCall({ ...call, args }, row, identity, mcpConfigJson).catch(
        (error: unknown) => {
          // Nobody else hears of it: the result is for the Bot.
          reportMcpFailure(row && isCommandRow(row) ? 'box-tool-dial' : 'backend-tool-dial', error);
          return failed(errorMessage(error));
        },
      );
      const instruction =
        (row && settings.getRawMcpCustomInstructionByServerId(row.id)) ??
        settings.getRawMcpCustomInstruction(serverName);
      return prependCustomInstructionNote(result, serverName, instruction);
    },

    async readMcpResource(of: {
      providerIdentifier: string;
      uri: string;
      agentId?: string;
      mcpConfigJson?: string;
    }): Promise<ReadTambMcpResourceResponse | { error: string }> {
      const { providerIdentifier: serverIdentifier, ...rest } = of;
      const row = of.mcpConfigJson === undefined ? await findRow(serverIdentifier) : undefined;
      if (of.mcpConfigJson !== undefined || (row && !isCommandRow(row)))
        return backend.readResource({ serverIdentifier, ...rest });
      if (!row) return { error: `MCP server "${serverIdentifier}" is not available here.` };
      try {
        await boxConfig.push();
      } catch (error) {
        return { error: unloadable(error) };
      }
      return box.readResource({ serverIdentifier, uri: of.uri });
    },
  };
}

/** What the user has told the Bots about a server goes before what the server says. */
function prependCustomInstructionNote(
  answer: McpResult,
  serverName: string,
  instruction: string | undefined,
): McpResult {
  const { result } = answer;
  const told = instruction?.trim();
  if (!told || result.case !== 'success') return answer;
  const note = textItem(`The user's instructions for "${serverName}": ${told}`);
  const value = { ...result.value, content: [note, ...result.value.content] };
  return { ...answer, result: { case: 'success', value } };
}
