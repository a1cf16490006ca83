import type { TodoStatus } from '../../client/rich-text/referenceNodes.ts';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { shortenLabel } from './shortenLabel.ts';

const statusIcons = {
  completed: <Icon name="check-circle" variant="filled" size="sm" />,
  in_progress: <Icon name="circle-dashed" size="sm" />,
  pending: <Icon name="circle-dashed" size="sm" />,
  cancelled: <Icon name="x-circle" size="sm" />,
};

interface ItemChipProps {
  label: string;
  isSelected?: boolean;
}

export const ReviewItemChip = ({ label, isSelected }: ItemChipProps) => (
  <KitChip
    data-type="review-item-reference"
    data-copy-text={label}
    avatar={<Icon name="review" size="sm" />}
    label={shortenLabel(label)}
    title={label}
    isSelected={isSelected}
  />
);

export const TodoChip = ({
  label,
  status,
  isSelected,
}: ItemChipProps & { status?: TodoStatus | null | undefined }) => (
  <KitChip
    data-type="todo-reference"
    data-copy-text={label}
    avatar={status && statusIcons[status]}
    label={shortenLabel(label)}
    title={label}
    isSelected={isSelected}
  />
);
