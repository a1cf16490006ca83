import type { MessageId } from '../../../../foundation/messages/defineMessages.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { confirmRemoval } from './confirmRemoval.ts';
import { RemoveButton } from './VaultDialog.tsx';

interface ItemRemovalProps {
  id: string;
  /** Names the item. */
  label: string;
  question: { title: MessageId; description: MessageId };
  disabled: boolean;
  onRemoved(): void;
}

/** Takes an item out of the user's own vault, after asking. */
export function ItemRemoval({ id, label, question, disabled, onRemoved }: ItemRemovalProps) {
  const say = useTranslate();
  const { orvoBotVault } = useClient();
  const removal = {
    title: say(question.title),
    description: say(question.description),
    remove: () => orvoBotVault.remove(id),
  };
  return (
    <RemoveButton
      label={label}
      disabled={disabled}
      onRemove={() => void confirmRemoval(removal, say).then((isGone) => isGone && onRemoved())}
    />
  );
}
