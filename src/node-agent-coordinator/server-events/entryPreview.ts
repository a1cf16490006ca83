import { isOneOf, isUnknownRecord } from '../../foundation/validate/records.ts';
import type {
  OrvoBotAgentClientState,
  OrvoBotAgentEntryPreview,
  OrvoBotAgentEntryPreview_Text,
} from '../../proto/duzaziru/v1/agent_state_pb.js';
import { ATTACHMENT_KINDS } from '../../foundation/model/previews/attachmentTexts.ts';
import type { EntryPreview } from '../../foundation/model/previews/entryPreview.ts';

function mapEntryPreview(entry: OrvoBotAgentEntryPreview | undefined): EntryPreview | undefined {
  const preview = entry?.preview;
  switch (preview?.case) {
    case undefined:
      return undefined;
    case 'text': {
      const copy = copyOf(preview.value);
      return { kind: 'message_text', text: preview.value.text, ...(copy && { copy }) };
    }
    case 'sentAgentMessage':
      return { kind: 'sent_agent_message', recipient: preview.value.peerName, text: preview.value.text };
    case 'receivedAgentMessage':
      return { kind: 'received_agent_message', sender: preview.value.peerName, text: preview.value.text };
    case 'attachments': {
      const { count, kinds } = preview.value;
      const known = kinds.flatMap(({ kind, count: ofKind }) =>
        isOneOf(ATTACHMENT_KINDS, kind) ? [{ kind, count: ofKind }] : [],
      );
      return { kind: 'sent_attachments', count, kinds: known };
    }
    case 'link':
      return { kind: 'sent_link', url: preview.value.url };
    case 'widgetPrompt':
      return { kind: 'widget_prompt', prompt: preview.value.prompt };
    case 'widgetAnswered':
      return { kind: 'widget_answered', prompt: preview.value.prompt, answer: preview.value.answer };
    case 'widgetOptions':
      return { kind: 'widget_options', prompt: preview.value.prompt, options: [...preview.value.options] };
  }
}

/** What the preview text was made from. Undefined unless the text says just that. */
export function previewSourceOf({
  lastMessagePreview,
  lastEntryPreview,
}: OrvoBotAgentClientState): EntryPreview | undefined {
  const preview = lastEntryPreview?.preview;
  // A link's preview is its address.
  if (preview?.case === 'link')
    return preview.value.url === lastMessagePreview ? mapEntryPreview(lastEntryPreview) : undefined;
  if (preview?.case !== 'text' || preview.value.text !== lastMessagePreview) return undefined;
  const isWhole = preview.value.copyJson === undefined || copyOf(preview.value) !== undefined;
  return isWhole ? mapEntryPreview(lastEntryPreview) : undefined;
}

function copyOf({ copyJson }: OrvoBotAgentEntryPreview_Text): Record<string, unknown> | undefined {
  if (copyJson === undefined) return undefined;
  try {
    const copy: unknown = JSON.parse(copyJson);
    return isUnknownRecord(copy) ? copy : undefined;
  } catch {
    return undefined;
  }
}
