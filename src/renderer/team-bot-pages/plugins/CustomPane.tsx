import { use, useState } from 'react';
import { useAccessFlag } from '../../client/account/access.ts';
import { CustomConnectorForm } from '../../connectors/custom-server/CustomConnectorForm.tsx';
import { type CustomTab, CustomTabs } from '../../connectors/custom-server/teamBotParts.tsx';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SetupActionsHostContext, SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { text } from './messages.ts';
import { type PaneProps, namesOf } from './pane.ts';
import { NewSecretPane, SecretsList } from './secrets.tsx';

export function CustomPane({ agent, access, secrets, go }: PaneProps) {
  const say = useTranslate();
  const actionsHost = use(SetupActionsHostContext);
  const [isAdding, setAdding] = useState(false);
  const isLimited = useAccessFlag('orvoConnectorsOnly');
  const [tab, setTab] = useState<CustomTab>(isLimited ? 'secrets' : 'server');
  const showList = () => go({ kind: 'list' });
  if (isAdding && secrets)
    return <NewSecretPane agent={agent} secrets={secrets} onBack={() => setAdding(false)} />;
  return (
    <>
      <SetupHeader title={say(text.customTitle)} back={{ onBack: showList }} />
      <SetupBody>
        <CustomTabs
          tab={tab}
          onTabChange={setTab}
          actionsHost={actionsHost}
          secrets={<SecretsList agent={agent} secrets={secrets} onAdd={() => setAdding(true)} />}
          onBack={showList}
          renderServer={(host) =>
            isLimited ? (
              <InfoPaneEmptyCopy>{say(text.accountUnavailable)}</InfoPaneEmptyCopy>
            ) : (
              <CustomConnectorForm
                kind="create"
                place={`custom-server:${agent.id}`}
                existingServerNames={namesOf(access)}
                pinnedActionsHost={host}
                addServer={access.createCustom}
                onCreated={() => go({ kind: 'connected' })}
                onDone={showList}
              />
            )
          }
        />
      </SetupBody>
    </>
  );
}
