import { type ReactNode, useContext } from 'react';
import { createCell } from '../../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../../foundation/resources/readState.ts';
import type { CanvasSelection } from '../../client/rich-text/promptDocument.ts';
import { ShellActionsContext } from '../../client/shellActions.ts';
import { useClient } from '../../client/useClient.tsx';
import { KitChip } from '../../platform/app-kit/chips/chips.tsx';
import { lazyModule } from '../../platform/lazyModule.tsx';
import { useStoreSelector } from '../../platform/stores/useStoreSelector.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { type IconName, isIconName } from '../../platform/ui-kit/icon/namedIcons.ts';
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
  iconUrl?: string | null | undefined;
}

const ToolIcon = lazyModule(() => import('../../platform/brand-icons/ToolIcon.tsx')).component(
  (module) => module.ToolIcon,
);
const ICON_PX = 14;

interface ReferenceIconProps extends Pick<SkillReferenceChipProps, 'label' | 'iconId' | 'iconUrl'> {
  /** Stands in for an icon that can't be had. */
  glyph: IconName;
}

function ReferenceIcon({ iconId, iconUrl, label, glyph }: ReferenceIconProps) {
  const named = !iconId ? glyph : isIconName(iconId) ? iconId : null;
  const icon = named ? (
    <Icon name={named} size="prose" aria-hidden />
  ) : (
    <ToolIcon iconId={iconId ?? ''} name={label} size={ICON_PX} />
  );
  return iconUrl ? <ListedLogo url={iconUrl} name={label} fallback={icon} /> : icon;
}

const noLogo = createCell<ReadState<string | null>>({ status: 'empty' });

/** Somebody else's message could name any address, so only the logos of the catalogue are asked for. */
function ListedLogo({ url, name, fallback }: { url: string; name: string; fallback: ReactNode }) {
  const { mcp } = useClient();
  const isListed = useStoreSelector(
    mcp.knownCatalog,
    (state) => shownValue(state)?.plugins.some(({ iconUrl }) => iconUrl === url) === true,
  );
  const logo = useStoreSelector(isListed ? mcp.pluginLogoSnapshotsFor(url) : noLogo, shownValue);
  return logo ? <ToolIcon iconUrl={logo} name={name} size={ICON_PX} /> : fallback;
}

export function SkillReferenceChip({ id, label, iconId, iconUrl, isSelected }: SkillReferenceChipProps) {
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
  const glyph = 'routine' in target ? 'clock' : target.reference.kind === 'skill' ? 'cube' : 'plug';
  return (
    <KitChip
      className="tamb-skill-chip"
      data-type="skill-reference"
      title={label}
      data-copy-text={`/${label}`}
      avatar={<ReferenceIcon {...{ iconId, iconUrl, label, glyph }} />}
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

/** The user's note says most, so it comes first if there is one, with what was picked beneath it. */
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
