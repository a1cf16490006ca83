import { type ComponentType, type ReactNode, useId, useState } from 'react';
import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { KindIcon } from '../../bots/manage/files/fileRows.tsx';
import { type ReadView, shownValueOf } from '../../client/reads/readView.tsx';
import type { AgentRow } from '../../client/roster/agentRow.ts';
import { useAgentLabel } from '../../client/selection/useAgentLabel.ts';
import { useTeamBotAccess } from '../../client/sharing/useTeamBotAccess.ts';
import { PluginTile, SecretTile } from '../../connectors/custom-server/teamBotParts.tsx';
import { useServerSecrets } from '../plugins/useServerSecrets.ts';
import { InfoPaneEmptyCopy } from '../../platform/app-kit/info-pane/emptyStates.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { InfoPaneTabs } from '../../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { fileNameOf, withoutFiles } from '../../client/skills/fileSkills.ts';
import { useTeamBotShareSummary } from '../contents/shareSummary.ts';
import { teamBotLineOf } from '../contents/teamBotLine.ts';
import type { TeamBotPanelProps } from '../panels.ts';
import { SetupBody, SetupDialog, SetupHeader, SetupPageHeader } from '../setup/dialogShell.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { BotMark } from './headerPieces.tsx';
import { text } from './messages.ts';

const PANES = {
  skills: { intro: text.skillsIntro, empty: text.noSkills },
  files: { intro: text.filesIntro, empty: text.noFiles },
  secrets: { intro: text.secretsIntro, empty: text.noSecrets },
  integrations: { intro: text.integrationsIntro, empty: text.noIntegrations },
} as const;
type DetailsPane = keyof typeof PANES;
const PANE_ORDER = ['skills', 'files', 'integrations', 'secrets'] as const satisfies DetailsPane[];

interface Item {
  key: string;
  lead: ReactNode;
  title: string;
  detail: string;
  /** What its row leads to. */
  opens?: Pick<TeamBotPanelProps, 'pluginId' | 'secretName'>;
}

interface DetailsDialogProps {
  agent: AgentRow;
  /** What opens over this dialog. */
  panels: Readonly<Record<'plugins', ComponentType<TeamBotPanelProps>>>;
  onClose(): void;
}

/** What a team Bot is made of, for those who use it. */
export function TeamBotDetailsDialog({ agent, panels, onClose }: DetailsDialogProps) {
  const texts = useTexts();
  const { say } = texts;
  const id = useId();
  const { name } = useAgentLabel(agent);
  const [pane, setPane] = useState<DetailsPane>('skills');
  const [opened, setOpened] = useState<Item['opens']>();
  const read = usePaneItems(agent)[pane];
  const summary = shownValueOf(useTeamBotShareSummary(agent));
  const description = agent.publicDescription?.trim() || agent.description.trim();
  const empty = <InfoPaneEmptyCopy>{say(PANES[pane].empty)}</InfoPaneEmptyCopy>;
  return (
    <SetupDialog label={name} onClose={onClose}>
      <SetupHeader />
      <SetupBody>
        <SetupPageHeader
          mark={<BotMark agent={agent} isCompact={!description} />}
          title={name}
          description={description || (summary && teamBotLineOf(texts, { ...agent, name }, summary))}
        />
        <InfoPaneTabs<DetailsPane>
          label={say(text.tabs)}
          activeFill="hover"
          size="md"
          tabs={PANE_ORDER.map((value) => ({
            value,
            label: say(text[value]),
            tabId: `${id}-${value}-tab`,
            panelId: `${id}-panel`,
          }))}
          value={pane}
          onSelect={setPane}
        />
        <div id={`${id}-panel`} role="tabpanel" aria-labelledby={`${id}-${pane}-tab`}>
          <KitText as="p" level="body2" color="secondary">
            {say(PANES[pane].intro, { name })}
          </KitText>
          {read?.row({
            empty,
            unavailable: empty,
            value: (items) => (
              <SetupSection
                label={say(text[pane])}
                emptyLabel={say(PANES[pane].empty)}
                rows={items.map(({ key, lead, title, detail, opens }) => (
                  <InfoPaneRow
                    key={key}
                    lead={lead}
                    title={title}
                    meta={detail}
                    wrap="meta"
                    {...(opens && { end: 'chevron' as const, onOpen: () => setOpened(opens) })}
                  />
                ))}
              />
            ),
          })}
        </div>
      </SetupBody>
      {opened && <panels.plugins agentId={agent.id} {...opened} onClose={() => setOpened(undefined)} />}
    </SetupDialog>
  );
}

function usePaneItems(agent: AgentRow): Record<DetailsPane, ReadView<Item[]> | undefined> {
  const { locale } = useTexts();
  const { contextAccess, pluginsAccess } = useTeamBotAccess(agent.id);
  const secrets = useServerSecrets(agent.serverId)?.secrets;
  return {
    skills: contextAccess.skills.map((skills) =>
      withoutFiles(skills).map(({ name, description }) => ({
        key: name,
        lead: <Icon name="book" />,
        title: skillTitleOf(name, locale),
        detail: description,
      })),
    ),
    files: contextAccess.skills.map((skills) =>
      skills
        .filter((skill) => fileNameOf(skill) !== '')
        .map((skill) => ({
          key: skill.name,
          lead: <KindIcon name={fileNameOf(skill)} />,
          title: fileNameOf(skill),
          detail: skill.description,
        })),
    ),
    secrets: secrets?.map((all) =>
      all.map(({ name, description }) => ({
        key: name,
        lead: <SecretTile name={name} />,
        title: name,
        detail: description,
        opens: { secretName: name },
      })),
    ),
    integrations: pluginsAccess.listing.map(({ plugins }) =>
      plugins
        .filter(({ isBotSkills }) => !isBotSkills)
        .map(({ pluginId, displayName, name, description, logoUrl }) => ({
          key: pluginId,
          lead: <PluginTile name={displayName || name} iconUrl={logoUrl} />,
          title: displayName || name,
          detail: description,
          opens: { pluginId },
        })),
    ),
  };
}
