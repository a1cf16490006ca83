import { useMemo } from 'react';
import type { Approval } from '../../../card-formats/approval.ts';
import { useLocalAnswer } from '../../chat/answers/useLocalAnswer.ts';
import { useTranscriptInteractions } from '../../chat/entry-views/pieces/TranscriptInteractions.tsx';
import { homeLocaleOf } from '../../platform/messages/homeLocale.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { elicitationDefault, type FormValue } from './elicitation.ts';
import { elicitationPropertiesOf } from './elicitationSchema.ts';

/** The edited command and the form's values. They outlive the card's unmounting, and end when the entry settles. */
export function useApprovalDraft(entryId: string, { mcpElicitation }: Approval) {
  const { agentId } = useTranscriptInteractions();
  const draft = useLocalAnswer('approval-draft', agentId, entryId);
  const properties = useMemo(
    () => mcpElicitation && elicitationPropertiesOf(mcpElicitation.requestedSchema),
    [mcpElicitation],
  );
  const locale = homeLocaleOf(useTexts().locale);
  const defaults = (properties ?? []).map(
    (property) => [property.id, elicitationDefault(property, { locale })] as const,
  );
  return {
    properties,
    values: new Map([...defaults, ...Object.entries(draft.value?.values ?? {})]),
    setValue: (id: string, value: NonNullable<FormValue>) =>
      draft.record({ ...draft.peek(), values: { ...draft.peek()?.values, [id]: value } }),
    /** Absent until the user begins to edit. */
    command: draft.value?.command,
    setCommand: (command: string | undefined) => draft.record({ ...draft.peek(), command }),
  };
}
