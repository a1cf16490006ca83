import { useId, useState } from 'react';
import type { SettingsAnchorId } from '../../../../foundation/deeplink/settingsAnchors.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import {
  RemovableEntryList,
  type RemovableEntryListProps,
} from '../../../settings-rows/RemovableEntryList.tsx';
import { SettingCard } from '../../../settings-rows/SettingCard.tsx';

export interface AllowedListCardProps extends Omit<RemovableEntryListProps, 'id'> {
  anchorId: SettingsAnchorId;
  description: string;
  count: string;
}

/** What Bots may use without asking. It unfolds into a list, and is absent while that is empty. */
export function AllowedListCard({ anchorId, description, count, ...list }: AllowedListCardProps) {
  const [isOpen, setOpen] = useState(false);
  const id = useId();
  if (list.entries.length === 0) return null;
  return (
    <>
      <SettingCard anchorId={anchorId} label={list.label} description={description}>
        <Button
          variant="secondary"
          aria-expanded={isOpen}
          aria-controls={isOpen ? id : undefined}
          trailingIcon={isOpen ? 'chevron-up' : 'chevron-down'}
          onClick={() => setOpen(!isOpen)}
        >
          {count}
        </Button>
      </SettingCard>
      {isOpen && <RemovableEntryList id={id} {...list} />}
    </>
  );
}
