import { useMemo } from 'react';
import type { McpServerSummary } from '../../contracts/host/connectors.ts';
import { useKeyedStoreRead } from '../client/reads/useStoreRead.ts';
import { useClient } from '../client/useClient.tsx';
import { KitText } from '../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

const toolsRead = { name: 'server-tools', copy: text.toolsFailed };

/** What a server offers. Its tools are read when they are first shown. */
export function useServerTools(serverId: string) {
  const { mcp } = useClient();
  const store = useMemo(
    () => ({ snapshotsFor: mcp.serverToolsSnapshotsFor, refresh: mcp.refreshServerTools }),
    [mcp],
  );
  return useKeyedStoreRead(toolsRead, serverId, store);
}

export function McpServerToolsRow({ server }: { server: Pick<McpServerSummary, 'id'> }) {
  const say = useTranslate();
  return useServerTools(server.id).row({
    value: (tools) =>
      tools.length === 0 ? (
        <KitText as="p" role="status" color="tertiary">
          {say(text.noTools)}
        </KitText>
      ) : (
        <ul>
          {tools.map(({ name, description }) => (
            <li key={name}>
              <KitText as="p">{name}</KitText>
              {description && (
                <KitText as="p" level="label" color="tertiary">
                  {description}
                </KitText>
              )}
            </li>
          ))}
        </ul>
      ),
  });
}
