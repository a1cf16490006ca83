import type { ComponentType } from 'react';
import {
  parseSetupChipId,
  type SetupChipKind,
  setupChipId,
  slotOf,
} from '../../../card-formats/teamSharedSetup.ts';
import type { TranscriptEntry } from '../../../card-formats/transcriptEntry.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { setupFlowPartsOf, setupOf } from '../../chat/rows/setup/seenStatuses.ts';
import { useClient } from '../../client/useClient.tsx';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import './carryOver.css';
import { ListedBody } from './ListedBody.tsx';
import { MemoriesBody } from './memories/MemoriesBody.tsx';
import { PluginsBody } from './plugins/PluginsBody.tsx';
import { SecretsBody } from './secrets/SecretsBody.tsx';
import { SetupStatusLine } from './SetupStatusLine.tsx';
import { SkillsBody } from './skills/SkillsBody.tsx';
import { SlotChip } from './SlotChip.tsx';
import { SlotFrame } from './SlotFrame.tsx';
import { type SlotCard, type SlotPlace, useSlotCard } from './useSlotCard.ts';

const BODIES: Readonly<Record<SetupChipKind, ComponentType<{ card: SlotCard }>>> = {
  memories: MemoriesBody,
  plugins: PluginsBody,
  skills: SkillsBody,
  files: ListedBody,
  secrets: SecretsBody,
  automations: ListedBody,
};

/** For a chip's row, the card of its slot. For the event itself, how the setup stands. */
export function TeamCarryOverCard({ entry }: { entry: TranscriptEntry }) {
  const { localAnswers } = useClient();
  const { agentId } = useTranscriptInteractions();
  useStore(localAnswers.revisions);
  const stored = setupOf(entry);
  if (!stored) return null;
  const chip = parseSetupChipId(entry.id);
  const setup = setupFlowPartsOf(stored, (kind) =>
    localAnswers.get('widget', { agentId, entryId: setupChipId(chip?.entryId ?? entry.id, kind) }),
  );
  if (!chip) return <SetupStatusLine agentId={agentId} setup={setup} />;
  const slot = slotOf(setup, chip.kind);
  return slot && <SlotView {...chip} setup={setup} slot={slot} />;
}

function SlotView(place: SlotPlace) {
  const card = useSlotCard(place);
  const Body = BODIES[card.kind];
  if (!card.isExpanded) return <SlotChip card={card} />;
  return (
    <SlotFrame card={card}>
      <Body card={card} />
    </SlotFrame>
  );
}
