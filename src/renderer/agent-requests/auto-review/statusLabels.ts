import type { MessageId } from '../../../foundation/messages/defineMessages.ts';
import { text } from './messages.ts';

export interface StatusLabel {
  tone: 'success' | 'danger' | 'muted';
  label: MessageId;
}

/** The status labels of a card that words its answers itself. */
export const statusLabelsOf =
  (answered: Record<'approved' | 'always' | 'denied', MessageId>) =>
  (status: string): StatusLabel | undefined => {
    if (status === 'pending') return undefined;
    if (status === 'approved' || status === 'always') return { tone: 'success', label: answered[status] };
    if (status === 'denied') return { tone: 'danger', label: answered.denied };
    return { tone: 'muted', label: status === 'expired' ? text.expired : text.unknownStatus };
  };

export const autoReviewStatusLabel = statusLabelsOf(text);
