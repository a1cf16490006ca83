import { useContext } from 'react';
import type { CanvasSelection } from '../../client/rich-text/promptDocument.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { isIconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { ReferenceHostContext } from './referenceHost.ts';
import { shortenLabel } from './shortenLabel.ts';

// The chips of references that only a prompt holds. The editor and the user's own message show the same ones.

interface Selectable {
  isSelected?: boolean;
}

export interface SkillReferenceChipProps extends Selectable {
  id: string;
  label: string;
  iconId?: string | null | undefined;
}

/** The stored `iconUrl` isn't shown: somebody else's message could name any address there. */
export function SkillReferenceChip({ id, label, iconId, isSelected }: SkillReferenceChipProps) {
  const shell = useContext(ShellActionsContext);
  const openReference = useContext(ReferenceHostContext)?.openReference ?? shell?.openReference;
  return (
    <KitChip
      className="tamb-skill-chip"
      data-type="skill-reference"
      title={label}
      data-copy-text={`/${label}`}
      icon={iconId && isIconName(iconId) ? iconId : 'cube'}
      label={label}
      isSelected={isSelected}
      isInteractive={openReference !== undefined}
      onClick={() => openReference?.({ kind: 'skill', id }, label)}
    />
  );
}

export const QuoteChip = ({ quote, isSelected }: Selectable & { quote: string }) => (
  <KitChip
    data-type="quote-reference"
    data-copy-text={quote}
    icon="chat-bubble"
    label={shortenLabel(quote)}
    tooltip={shortenLabel(quote, 400)}
    maxWidth={170}
    isSelected={isSelected}
  />
);

/** The user's note says most, where there is one; what was picked then goes beneath it. */
export function CanvasSelectionChip({
  label,
  note,
  sourceFile,
  selection,
  isSelected,
}: Selectable & CanvasSelection) {
  const tooltip = [sourceFile, selection].filter(Boolean).join(': ');
  return (
    <KitChip
      data-type="canvas-selection"
      icon="pointer-arrow"
      label={note || label}
      detail={note ? label : undefined}
      tooltip={tooltip && shortenLabel(tooltip, 400)}
      maxWidth={note ? 360 : undefined}
      isSelected={isSelected}
    />
  );
}
