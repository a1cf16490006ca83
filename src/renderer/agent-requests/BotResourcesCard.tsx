import { useId, useState } from 'react';
import type { SendMessageEntry } from '../../card-formats/transcriptEntry.ts';
import { skillTitleOf } from '../../foundation/model/bots/skillNames.ts';
import { RequestCard } from '../chat/answers/RequestCard.tsx';
import { RequestEntry } from '../chat/answers/RequestEntry.tsx';
import type { CardViewProps } from '../chat/entry-views/pieces/cardRoutes.tsx';
import { useOrvoBotFiles } from '../client/directory/useOrvoBotFiles.ts';
import { useExposedGate } from '../client/experiments/featureGates.ts';
import type { ReadView } from '../client/reads/readView.tsx';
import { useBotSkills } from '../client/skills/useSkillLibrary.ts';
import { InfoPaneTabs } from '../platform/app-kit/info-pane/InfoPaneTabs.tsx';
import { EmptyPieceList, PieceList, type ResourceRow } from '../platform/app-kit/surface/PieceList.tsx';
import { useTexts, useTranslate } from '../platform/messages/useTranslate.ts';
import type { IconName } from '../platform/ui-kit/icon/namedIcons.ts';
import { text } from './messages.ts';

// LATER(team-bot-pages): the Bot's accounts and logins.
const TABS = ['files', 'skills'] as const;

/** What a Bot has to work with, as it stands now. */
export function BotResourcesCard({ entry, agentId }: CardViewProps<SendMessageEntry>) {
  const say = useTranslate();
  const id = useId();
  const [tab, setTab] = useState<(typeof TABS)[number]>(
    TABS.find((one) => one === entry.message.tab) ?? 'files',
  );
  if (!useExposedGate('tamb_bot_resources_card')) return null;
  return (
    <RequestEntry entry={entry}>
      <RequestCard icon="library" title={say(text.resources)} isWaiting={false}>
        <InfoPaneTabs<typeof tab>
          label={say(text.resources)}
          tabs={TABS.map((value) => ({
            value,
            label: say(text[value]),
            tabId: `${id}-${value}`,
            panelId: id,
          }))}
          value={tab}
          onSelect={setTab}
        />
        <div id={id} role="tabpanel" aria-labelledby={`${id}-${tab}`}>
          {tab === 'files' ? <Files agentId={agentId} /> : <Skills agentId={agentId} />}
        </div>
      </RequestCard>
    </RequestEntry>
  );
}

function Files({ agentId }: { agentId: string }) {
  const rows = useOrvoBotFiles(agentId).map(({ files }) =>
    files.map(({ path, name }) => ({ key: path, title: name })),
  );
  return <Pieces icon="file" rows={rows} emptyText={useTranslate()(text.noFiles)} />;
}

function Skills({ agentId }: { agentId: string }) {
  const { say, locale } = useTexts();
  const rows = useBotSkills(agentId).map((skills) =>
    skills.map(({ name }) => ({ key: name, title: skillTitleOf(name, locale) })),
  );
  return <Pieces icon="book" rows={rows} emptyText={say(text.noSkills)} />;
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
