import { type ReactNode, useId } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import { FormActions } from './FormActions.tsx';
import { text } from './messages.ts';

export type CustomTab = 'server' | 'secrets';

interface CustomTabsProps {
  tab: CustomTab;
  onTabChange(tab: CustomTab): void;
  /** The form for the Bot's own server. Its buttons go into `actionsHost`. */
  renderServer(actionsHost: HTMLElement | null): ReactNode;
  secrets: ReactNode;
  actionsHost: HTMLElement | null;
  onBack(): void;
}

/** What was typed for the server stays while the user looks at the secrets. */
export function CustomTabs(props: CustomTabsProps) {
  const { tab, onTabChange, renderServer, secrets, actionsHost, onBack } = props;
  const say = useTranslate();
  const formId = useId();
  const showsSecrets = tab === 'secrets';
  return (
    <>
      <SegmentedControl
        aria-label={say(text.custom)}
        size="lg"
        fullWidth
        value={tab}
        onValueChange={onTabChange}
      >
        <SegmentedControl.Item value="server">{say(text.server)}</SegmentedControl.Item>
        <SegmentedControl.Item value="secrets">{say(text.secrets)}</SegmentedControl.Item>
      </SegmentedControl>
      <div hidden={showsSecrets}>{renderServer(showsSecrets ? null : actionsHost)}</div>
      {showsSecrets && (
        <>
          {secrets}
          {/* Each secret is saved by itself. */}
          <FormActions
            chrome="legacy"
            host={actionsHost}
            formId={formId}
            canSave={false}
            isSaving={false}
            onCancel={onBack}
          />
        </>
      )}
    </>
  );
}

export const PluginTile = ({ name, iconUrl }: { name: string; iconUrl?: string | null }) => (
  <span role="img" aria-label={name}>
    <ConnectorIcon name={name} iconUrl={iconUrl ?? undefined} size={24} frame="setup" />
  </span>
);

export const SecretTile = ({ name }: { name: string }) => (
  <span role="img" aria-label={name}>
    <Icon name="key" />
  </span>
);

/** Whose account a team Bot uses there. */
export function ConnectorTypeBadge({ type }: { type: 'team' | 'user' }) {
  const say = useTranslate();
  const isTeam = type === 'team';
  return (
    <Tooltip content={say(isTeam ? text.teamConnector : text.userConnector)} openDelay={0}>
      <KitText level="label" color="tertiary">
        {say(isTeam ? text.team : text.user)}
      </KitText>
    </Tooltip>
  );
}
