import { type ReactNode, useId, useState } from 'react';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button } from '../../platform/ui-kit/buttons/Button.tsx';
import { SegmentedControl } from '../../platform/ui-kit/choices/SegmentedControl.tsx';
import { Tooltip } from '../../platform/ui-kit/floating/Tooltip.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SettingLine } from '../../settings-rows/SettingLine.tsx';
import { ConnectorIcon } from '../card/ConnectorIcon.tsx';
import { FormActions } from './FormActions.tsx';
import { text } from './messages.ts';

// LATER(team-bot-pages): the dialog of a team Bot's plugins is made of these.

interface CustomTabsProps {
  /** The form for the Bot's own server. Its buttons go to the host that it is given. */
  renderServer(actionsHost: HTMLElement | null): ReactNode;
  secrets: ReactNode;
  actionsHost: HTMLElement | null;
  onBack(): void;
}

/** What was typed for the server outlives a look at the secrets. */
export function CustomTabs({ renderServer, secrets, actionsHost, onBack }: CustomTabsProps) {
  const say = useTranslate();
  const formId = useId();
  const [tab, setTab] = useState<'server' | 'secrets'>('server');
  const showsSecrets = tab === 'secrets';
  return (
    <>
      <SegmentedControl aria-label={say(text.custom)} size="lg" fullWidth value={tab} onValueChange={setTab}>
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
    {iconUrl ? <ConnectorIcon name={name} iconUrl={iconUrl} size={24} /> : <Icon name="plug" />}
  </span>
);

export const SecretTile = ({ name }: { name: string }) => (
  <span role="img" aria-label={name}>
    <Icon name="key" />
  </span>
);

export function SkillsRow({ count, onOpen }: { count: number; onOpen(): void }) {
  const say = useTranslate();
  if (count === 0) return null;
  return (
    <SettingLine label={say(text.skills)}>
      <Button size="sm" trailingIcon="chevron-right" onClick={onOpen}>
        {say(text.skillCount, { 0: count })}
      </Button>
    </SettingLine>
  );
}

export function SkillsList({ skills }: { skills: readonly { name: string; description?: string }[] }) {
  const say = useTranslate();
  return (
    <>
      <KitText as="h3" level="heading3">
        {say(text.skills)}
      </KitText>
      {skills.length > 0 && (
        <ul className="tamb-settings-section__card">
          {skills.map(({ name, description }) => (
            <li key={name}>
              <SettingLine label={<bdi>{name}</bdi>} description={description} />
            </li>
          ))}
        </ul>
      )}
    </>
  );
}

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
