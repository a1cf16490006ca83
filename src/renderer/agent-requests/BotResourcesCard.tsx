import { useEffect, useId, useState } from 'react';
import type { SendMessageEntry } from '../../card-formats/transcriptEntry.ts';
import {
  type BotResourceKind,
  botResourceRowsOf,
  refreshBotResourceOf,
} from '../bots/manage/connectors/botResources.ts';
import { useTeamBotLogins } from '../bots/manage/connectors/teamBotLogins.ts';
import { RequestCard } from '../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../chat/entry-views/pieces/cardRoutes.tsx';
import { useOrvoBotFiles } from '../client/directory/useOrvoBotFiles.ts';
import { useExposedGate } from '../client/experiments/featureGates.ts';
import type { ReadView } from '../client/reads/readView.tsx';
import { isServerHosted } from '../client/roster/agentRow.ts';
import { useAgentRow } from '../client/roster/useAgentRow.ts';
import { useTeamBotAccess } from '../client/sharing/useTeamBotAccess.ts';
import { useBotSkills } from '../client/skills/useSkillLibrary.ts';
import { useClient } from '../client/useClient.tsx';
import { InfoPaneTabs } from '../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { EmptyPieceList, PieceList, type ResourceRow } from '../platform/app-kit/surface/PieceList.tsx';
import { useTexts, useTranslate } from '../platform/messages/useTranslate.ts';
import type { IconName } from '../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';

const TABS = ['files', 'skills', 'accounts', 'logins'] as const;
const KINDS = {
  files: 'bot-file',
  skills: 'bot-skill',
  accounts: 'bot-account',
  logins: 'vault-login',
} as const satisfies Record<(typeof TABS)[number], BotResourceKind>;

/** What a Bot has to work with, as it stands now. */
export function BotResourcesCard({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const id = useId();
  const [chosen, setTab] = useState(entry.message.tab);
  const client = useClient();
  const bot = useAgentRow(agentId);
  const serverId = bot?.serverId;
  // A Bot in the box has its files there.
  const tabs = isServerHosted(bot) ? TABS : TABS.filter((one) => one !== 'files');
  const tab = tabs.find((one) => one === chosen) ?? tabs[0]!;
  const isShown = useExposedGate('tamb_bot_resources_card');
  // The Bot shows this card when it has changed something, so the list is read anew.
  useEffect(() => {
    if (isShown) refreshBotResourceOf(client, { agentId, serverId }, KINDS[tab]);
  }, [client, agentId, serverId, tab, isShown]);
  if (!isShown) return null;
  const List = LISTS[tab];
  return (
    <RequestEntry entry={entry}>
      <RequestCard icon="library" title={say(text.resources)} isWaiting={false}>
        <InfoPaneTabs<typeof tab>
          label={say(text.resources)}
          tabs={tabs.map((value) => ({
            value,
            label: say(text[value]),
            tabId: `${id}-${value}`,
            panelId: id,
          }))}
          value={tab}
          onSelect={setTab}
        />
        <div id={id} role="tabpanel" aria-labelledby={`${id}-${tab}`}>
          <List agentId={agentId} />
        </div>
      </RequestCard>
    </RequestEntry>
  );
}

const LISTS = { files: Files, skills: Skills, accounts: Accounts, logins: Logins };

function Files({ agentId }: { agentId: string }) {
  const rows = useOrvoBotFiles(agentId).map(({ files }) => botResourceRowsOf['bot-file'](files));
  return <Pieces icon="file" rows={rows} emptyText={useTranslate()(text.noFiles)} />;
}

function Skills({ agentId }: { agentId: string }) {
  const { say, locale } = useTexts();
  const rows = useBotSkills(agentId).map((skills) => botResourceRowsOf['bot-skill'](skills, locale));
  return <Pieces icon="book" rows={rows} emptyText={say(text.noSkills)} />;
}

function Accounts({ agentId }: { agentId: string }) {
  const { listing } = useTeamBotAccess(agentId).pluginsAccess;
  const rows = listing.map(({ plugins }) => botResourceRowsOf['bot-account'](plugins));
  return <Pieces icon="plug" rows={rows} emptyText={useTranslate()(text.noAccounts)} />;
}

function Logins({ agentId }: { agentId: string }) {
  const logins = useTeamBotLogins(useAgentRow(agentId) ?? { name: '' });
  const rows = logins.map(botResourceRowsOf['vault-login']).emptyAs([]);
  return <Pieces icon="key" rows={rows} emptyText={useTranslate()(text.noLogins)} />;
}

const Pieces = ({
  icon,
  rows,
  emptyText,
}: {
  icon: IconName;
  rows: ReadView<ResourceRow[]>;
  emptyText: string;
}) =>
  rows.row({
    value: (found) =>
      found.length > 0 ? (
        <PieceList icon={icon} rows={found} />
      ) : (
        <EmptyPieceList icon={icon} title={emptyText} />
      ),
  });
