import { useContext } from 'react';
import type { CanvasSelection } from '../../client/rich-text/promptDocument.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { isIconName } from '../../platform/ui-kit/icon/namedIcons.ts';
import { promptReferenceOf } from './promptReferences.ts';
import { quoteLabel } from './quoteLabel.ts';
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

const ToolIcon = lazyModule(() => import('../../platform/brand-icons/ToolIcon.tsx')).component(
  (module) => module.ToolIcon,
);
const ICON_PX = 14;

/** The stored `iconUrl` isn't shown: somebody else's message could name any address there. */
export function SkillReferenceChip({ id, label, iconId, isSelected }: SkillReferenceChipProps) {
  const shell = useContext(ShellActionsContext);
  const openReference = useContext(ReferenceHostContext)?.openReference ?? shell?.openReference;
  const target = promptReferenceOf(id);
  const open =
    'routine' in target
      ? shell?.openPane && (() => shell.openPane?.(target.routine))
      : openReference && (() => openReference(target.reference, label));
  const prepare = () => {
    if (!('routine' in target)) openReference?.prepare?.(target.reference, label);
  };
  const ownIcon = iconId && isIconName(iconId) ? iconId : undefined;
  const glyph = 'routine' in target ? 'clock' : target.reference.kind === 'skill' ? 'cube' : 'plug';
  return (
    <KitChip
      className="tamb-skill-chip"
      data-type="skill-reference"
      title={label}
      data-copy-text={`/${label}`}
      icon={ownIcon ?? glyph}
      avatar={iconId && !ownIcon ? <ToolIcon iconId={iconId} name={label} size={ICON_PX} /> : undefined}
      label={label}
      isSelected={isSelected}
      isInteractive={open !== undefined}
      onClick={open}
      onFocus={prepare}
      onPointerEnter={prepare}
    />
  );
}

export const QuoteChip = ({ quote, isSelected }: Selectable & { quote: string }) => (
  <KitChip
    data-type="quote-reference"
    data-copy-text={quote}
    icon="chat-bubble"
    label={quoteLabel(quote)}
    tooltip={quoteLabel(quote, 400)}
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
