import { PersonAvatar, PersonMonogramAvatar } from '../../avatars/PersonAvatar.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { MemberChip } from '../../platform/ui-kit/lists/MemberChip.tsx';
import { type Recipient, recipientName } from './recipients.ts';

export function RecipientAvatar({ recipient, sizePx }: { recipient: Recipient; sizePx: number }) {
  if (recipient.kind === 'new') return <Icon name="plus" />;
  if (recipient.kind === 'agent') return <PersonAvatar id={recipient.id} fillPx={sizePx} />;
  return <PersonMonogramAvatar person={{ ...recipient, name: recipient.displayName }} sizePx={sizePx} />;
}

export const RecipientChip = ({ recipient, onRemove }: { recipient: Recipient; onRemove(): void }) => (
  <span className="tamb-new-chat-chip">
    <MemberChip size="md" icon={<RecipientAvatar recipient={recipient} sizePx={18} />} onRemove={onRemove}>
      <bdi>{recipientName(recipient)}</bdi>
    </MemberChip>
  </span>
);
