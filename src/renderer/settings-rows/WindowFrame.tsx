import type { ReactNode } from 'react';
import { KitDialog, type KitDialogProps } from '../platform/app-kit/dialog/KitDialog.tsx';
import { scrollByWheel } from '../platform/behaviours/horizontalScroll.ts';
import { IconButton } from '../platform/ui-kit/buttons/IconButton.tsx';
import { Icon } from '../platform/ui-kit/icon/Icon.tsx';
import type { IconName } from '../platform/ui-kit/icon/namedIcons.ts';
import { promoteSettingsDialog, releaseLayer } from './scaleLayer.ts';
import './windowFrame.css';

function promoteWhileScaling(dialog: HTMLElement | null): void {
  if (!dialog) return;
  promoteSettingsDialog(dialog);
  const ends = dialog.getAnimations().map(({ finished }) => finished);
  void Promise.allSettled(ends).then(() => releaseLayer(dialog));
}

interface WindowFrameProps {
  title: string;
  /** Lies within the content, which the keys can then scroll at once. */
  initialFocus: KitDialogProps['initialFocus'];
  closeLabel: string;
  className?: string;
  /** Appears without moving: measuring what moves would make a large view late. */
  isStill?: boolean;
  places: ReactNode;
  children: ReactNode;
  onClose(): void;
  /** For a page that lies over another one: Escape leaves only the upper page. */
  onEscape?: (() => void) | undefined;
}

/** A view that takes the whole window: the names of its places on one side, the shown one on the other. */
export const WindowFrame = ({
  title,
  initialFocus,
  closeLabel,
  className,
  isStill = false,
  places,
  children,
  onClose,
  onEscape,
}: WindowFrameProps) => (
  <KitDialog
    open
    ref={isStill ? undefined : promoteWhileScaling}
    data-still={isStill || undefined}
    className={className ? `tamb-settings-dialog ${className}` : 'tamb-settings-dialog'}
    aria-label={title}
    initialFocus={initialFocus}
    disablePointerDismissal
    onOpenChange={(_, change) => {
      if (!onEscape || change.reason !== 'escape-key') return;
      change.cancel();
      onEscape();
    }}
    onClose={onClose}
  >
    <nav ref={scrollByWheel} className="tamb-settings__nav" aria-label={title}>
      <header>
        <IconButton variant="ghost" size="lg" icon="arrow-left" aria-label={closeLabel} onClick={onClose} />
        {title}
      </header>
      {places}
    </nav>
    {children}
  </KitDialog>
);

/** In a narrow window the places stand in a row, which may be longer than the window. */
const scrollIntoSight = (place: HTMLElement | null) =>
  place?.scrollIntoView({ block: 'nearest', inline: 'nearest' });

interface WindowPlaceProps {
  icon: IconName;
  label: string;
  isShown: boolean;
  /** A mark at the end. */
  children?: ReactNode;
  onOpen(): void;
}

export const WindowPlace = ({ icon, label, isShown, children, onOpen }: WindowPlaceProps) => (
  <button
    ref={isShown ? scrollIntoSight : undefined}
    type="button"
    aria-current={isShown ? 'page' : undefined}
    onClick={onOpen}
  >
    <Icon name={icon} />
    {label}
    {children}
  </button>
);
