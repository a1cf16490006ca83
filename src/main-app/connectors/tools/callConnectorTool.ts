import { randomUUID } from 'node:crypto';
import type { JsonObject } from '@bufbuild/protobuf';
import { PluginToolExecutor } from './pluginToolExecutor.ts';
import type { McpToolHub } from './toolHub.ts';

/** Runs the tool at the first connected server that has it, for the host itself. Null when none has. */
export async function callConnectorTool(
  hub: Pick<McpToolHub, 'readToolListing' | 'executeToolGuarded'>,
  name: string,
  args: Record<string, unknown>,
): Promise<string | null> {
  const { tools, statuses } = await hub.readToolListing();
  const tool = tools.find(
    (one) => one.name === name && statuses.get(one.providerIdentifier)?.status === 'connected',
  );
  if (!tool) return null;
  const call = {
    providerIdentifier: tool.providerIdentifier,
    toolName: name,
    name,
    args: args as JsonObject,
    toolCallId: randomUUID(),
  };
  const { result } = await new PluginToolExecutor({ hub, identity: { agentId: '' } }).execute(call);
  if (result.case !== 'success' || result.value.isError) return null;
  // The user's own instructions for the Bots may stand before the server's text.
  const texts = result.value.content.flatMap(({ content }) =>
    content.case === 'text' ? [content.value.text] : [],
  );
  return texts.at(-1) ?? null;
}
