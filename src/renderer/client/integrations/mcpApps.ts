import type { McpAppToolReply } from '../../../contracts/coordinator/mcpApps.ts';
import { createByteBudgetLru } from '../../../foundation/byteBudgetLru.ts';
import type { McpAppResourceMeta } from '../../../foundation/model/connectors/mcpApps.ts';
import type { ModuleDeps } from '../clientModule.ts';

/** The entry that shows an app of a connector. */
export interface McpAppCard {
  agentId: string;
  sessionId?: string | undefined;
  entryId: string;
}

export interface McpAppToolCall {
  toolName: string;
  argumentsJson: string;
  userActivated: boolean;
}

interface SavedPage {
  html: string;
  meta?: McpAppResourceMeta;
}

/** `refusal` is for the user to read. */
export type OpenedMcpApp =
  { kind: 'opened'; address: string; activationKey: string } | { kind: 'refused'; refusal: string };

const MOST_CHARACTERS = 16 * 1024 * 1024;

export function createMcpAppsStore({ source, desktop }: Pick<ModuleDeps, 'source' | 'desktop'>) {
  const pages = createByteBudgetLru<SavedPage>(MOST_CHARACTERS, ({ html }) => html.length);
  const addressed = ({ agentId, sessionId, entryId }: McpAppCard) => ({
    agentId,
    entryId,
    ...(sessionId !== undefined && { sessionId }),
  });
  return {
    /** Stages the app's saved page for one frame. */
    async open(card: McpAppCard, resourceUri: string, globals: object): Promise<OpenedMcpApp> {
      const address = addressed(card);
      // Another conversation may have an entry of the same id.
      const key = JSON.stringify(address);
      let page = pages.get(key);
      if (!page) {
        const reply = await source.readMcpAppResource({ ...address, resourceUri });
        if ('error' in reply) return { kind: 'refused', refusal: reply.error };
        page = reply.document;
        pages.set(key, page);
      }
      const { frameUrl, activationKey } = await desktop.stageMcpAppDocument({
        html: page.html,
        ...(page.meta?.csp && { csp: page.meta.csp }),
        openAiGlobalsJson: JSON.stringify(globals),
      });
      return { kind: 'opened', address: frameUrl, activationKey };
    },
    callTool: (card: McpAppCard, call: McpAppToolCall): Promise<McpAppToolReply> =>
      source.callMcpAppTool({ ...addressed(card), ...call }),
    reset: () => pages.clear(),
  };
}
