import { use, useState } from 'react';
import { DetailsAvatar } from '../../avatars/DetailsAvatar.tsx';
import { LazyAvatarEditor } from '../../avatars/editor/LazyAvatarEditor.tsx';
import { type AgentRow, canRename } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneCardList } from '../../platform/app-kit/info-pane/sections.tsx';
import { ExpandableText } from '../../platform/app-kit/text/ExpandableText.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { NotifyOnUpdatesToggle } from '../../settings-rows/bot/NotifyOnUpdatesToggle.tsx';
import { BotPermissionsSection } from '../../settings-rows/BotApprovalMode.tsx';
import { text } from './messages.ts';
import { OpenPaneViewContext } from './paneViews.ts';
import { SharedByLine } from './SharedByLine.tsx';

export function IdentitySection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { name } = useAgentLabel(agent);
  const [isEditing, setEditing] = useState(false);
  const avatar = <DetailsAvatar agent={agent} />;
  const description = agent.description || agent.publicDescription;
  return (
    <div className="tamb-info-identity">
      {canRename(agent) ? (
        <button
          type="button"
          className="tamb-info-identity__avatar"
          aria-label={say(text.changeAvatar)}
          aria-haspopup="dialog"
          onClick={() => setEditing(true)}
        >
          {avatar}
          <span className="tamb-info-identity__pencil">
            <Icon name="pencil" />
          </span>
        </button>
      ) : (
        <span className="tamb-info-identity__avatar" aria-hidden>
          {avatar}
        </span>
      )}
      <KitText as="p" weight="semibold" dir="auto">
        {name}
      </KitText>
      {description && (
        <ExpandableText key={description} dir="auto">
          {description}
        </ExpandableText>
      )}
      <SharedByLine agent={agent} />
      {isEditing && <LazyAvatarEditor agent={agent} onClose={() => setEditing(false)} />}
    </div>
  );
}

export function SettingsSection({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const openView = use(OpenPaneViewContext);
  return (
    <div className="tamb-info-section">
      <NotifyOnUpdatesToggle agent={agent} description={agent.isGroup ? undefined : say(text.notifyDetail)} />
      {canRename(agent) && (
        <InfoPaneCardList>
          <InfoPaneRow
            leadSlot="none"
            title={say(agent.isGroup ? text.groupSettings : text.settings)}
            meta={say(text.settingsDetail)}
            end="chevron"
            paneKey="settings"
            onOpen={() => openView('settings')}
          />
        </InfoPaneCardList>
      )}
    </div>
  );
}

export const PermissionsSection = ({ agent }: { agent: AgentRow }) => (
  <BotPermissionsSection agentId={agent.id} />
);
