import { useCallback, useEffect, useMemo } from 'react';
import { createResource } from '../../../../foundation/resources/resource.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { useStoreRead } from '../../../client/reads/useStoreRead.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useSharedSpaceAllowlistUpdate } from '../../../connectors/useConnectors.ts';
import { KitMenu } from '../../../platform/app-kit/floating/KitMenu.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';
import { SettingsSection } from '../../../settings-rows/SettingsSection.tsx';
import { type ConnectorServers, groupConnectorServerIds } from './groupConnectorServerIds.ts';
import { text } from './messages.ts';

const sharedRead = { name: 'shared-connectors', copy: text.unread };

/** Which connectors Bots may also use in front of others. Shows nothing for a user who has connected none. */
export function SharedConnectorsSection() {
  const say = useTranslate();
  const { mcp, desktop } = useClient();
  const servers = shownValue(useStore(mcp.serverSnapshots))?.servers ?? [];
  const { update, isPending, failure } = useSharedSpaceAllowlistUpdate();
  const shared = useMemo(
    () =>
      createResource({
        name: 'shared-connectors',
        read: () => desktop.getOrvoBotConnectorSharedSpaceAllowlist(),
      }),
    [desktop],
  );
  useEffect(() => {
    if (!isPending) void shared.refresh();
  }, [shared, isPending]);
  // A connector that is starting or out of reach is still shared, and must be listed so that it can be taken back.
  const sharedIds = new Set(shownValue(useStore(shared.snapshots)));
  const connectors = groupConnectorServerIds(
    servers.filter(({ id, status }) => status === 'connected' || sharedIds.has(id)),
  );
  const refresh = useCallback(() => void shared.refresh(), [shared]);
  const read = useStoreRead(sharedRead, shared.snapshots, refresh, { reread: refresh });
  if (connectors.length === 0) return null;
  return (
    <SettingsSection anchorId="shared-connectors" title={say(text.section)}>
      <SettingCard anchorId="shared-connectors" failure={failure !== null && say(text.notSaved)}>
        {read.inline({
          value: (allowed) => (
            <ConnectorMenu
              {...{ connectors, isPending }}
              allowed={new Set(allowed)}
              onChange={({ serverIds }, isShared) =>
                update({
                  addServerIds: isShared ? [...serverIds] : [],
                  removeServerIds: isShared ? [] : [...serverIds],
                })
              }
            />
          ),
        })}
      </SettingCard>
    </SettingsSection>
  );
}

interface ConnectorMenuProps {
  connectors: readonly ConnectorServers[];
  allowed: ReadonlySet<string>;
  isPending: boolean;
  onChange(connector: ConnectorServers, isShared: boolean): void;
}

function ConnectorMenu({ connectors, allowed, isPending, onChange }: ConnectorMenuProps) {
  const say = useTranslate();
  // One of its accounts is enough: what others can use must show, and be taken back with one click.
  const isShared = ({ serverIds }: ConnectorServers) => serverIds.some((id) => allowed.has(id));
  const count = connectors.filter(isShared).length;
  return (
    <KitMenu.Root>
      <KitMenu.Trigger>
        <Button trailingIcon="chevron-down">
          {count === 0 ? say(text.none) : say(text.some, { count })}
        </Button>
      </KitMenu.Trigger>
      <KitMenu.Content placement="bottom-end">
        {connectors.map((connector) => (
          <KitMenu.CheckboxItem
            key={connector.key}
            checked={isShared(connector)}
            disabled={isPending}
            onChange={(next) => onChange(connector, next)}
          >
            {connector.name}
          </KitMenu.CheckboxItem>
        ))}
      </KitMenu.Content>
    </KitMenu.Root>
  );
}
