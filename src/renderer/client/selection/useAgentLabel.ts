import {
  agentDisplayName,
  type DisplayName,
  type NamedConversation,
} from '../../../foundation/model/bots/agentDisplayName.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { useClient } from '../useClient.tsx';

const noLabel: DisplayName = { name: '' };

/** A group's name follows its members. The component renders again only when the text changes. */
export function useAgentLabel(conversation: NamedConversation | null | undefined): DisplayName {
  const texts = useTexts();
  return useStoreSelector(useClient().roster.snapshots, ({ agents }) =>
    conversation ? agentDisplayName(conversation, agents.rows, texts) : noLabel,
  );
}
