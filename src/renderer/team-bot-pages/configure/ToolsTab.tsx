import type { AgentRow } from '../../client/roster/agentRow.ts';
import { shownValueOf } from '../../client/reads/readView.tsx';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { AppRowsSection } from '../app-rows/AppRowsSection.tsx';
import { text as countText } from '../contents/messages.ts';
import { useTeamBotShareSummary } from '../contents/shareSummary.ts';
import { ServiceAccountsRow } from '../overview/WorksWithSection.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { VaultRow } from '../vault/VaultPane.tsx';
import { text } from './messages.ts';
import type { ToolPanel } from './route.ts';

const CARRIED = {
  skills: { icon: 'book', detail: text.skillsDetail },
  files: { icon: 'file', detail: text.filesDetail },
  plugins: { icon: 'plug', detail: text.pluginsDetail },
  secrets: { icon: 'key', detail: text.secretsDetail },
} as const satisfies Partial<Record<ToolPanel, { icon: IconName; detail: unknown }>>;
const CARRIED_KINDS = ['skills', 'files', 'plugins', 'secrets'] as const;

interface ToolsTabProps {
  agent: AgentRow;
  onOpen(panel: ToolPanel): void;
  onOpenVault(): void;
}

/** The apps and accounts that the Bot has, and what it carries for everybody. */
export function ToolsTab({ agent, onOpen, onOpenVault }: ToolsTabProps) {
  const say = useTranslate();
  const counts = shownValueOf(useTeamBotShareSummary(agent));
  return (
    <>
      <AppRowsSection agent={agent} />
      <SetupSection
        title={say(text.access)}
        rows={[
          <ServiceAccountsRow key="accounts" agent={agent} onOpen={() => onOpen('service-accounts')} />,
          <VaultRow key="vault" agent={agent} onOpen={onOpenVault} />,
        ]}
      />
      <SetupSection
        title={say(text.carried)}
        rows={CARRIED_KINDS.map((kind) => (
          <InfoPaneRow
            key={kind}
            lead={<Icon name={CARRIED[kind].icon} />}
            title={say(text[kind])}
            meta={counts?.[kind] ? say(countText[kind], { count: counts[kind] }) : say(CARRIED[kind].detail)}
            end="chevron"
            paneKey={kind}
            onOpen={() => onOpen(kind)}
          />
        ))}
      />
    </>
  );
}
