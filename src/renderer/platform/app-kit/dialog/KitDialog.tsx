import { type ReactNode, useCallback, useContext, useMemo, useRef, useState } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { shellCovers } from '../../overlays/shellCovers.ts';
import { Dialog } from '../../ui-kit/Dialog.tsx';
import { DialogRoot, type DialogRootProps } from '../../ui-kit/DialogRoot.tsx';
import { composeStyle, type RootStyle } from '../../ui-kit/composeStyle.ts';
import { DialogContext } from '../../ui-kit/dialogContext.ts';
import type { KitColor } from '../../ui-kit/kitColor.ts';
import { useRequiredContext } from '../../ui-kit/requiredContext.ts';
import { Text } from '../../ui-kit/Text.tsx';
import { KitIconButton, type KitIconButtonProps } from '../buttons.tsx';
import { KitText, type KitTextLevel } from '../KitText.tsx';
import './KitDialog.css';
import { DialogLayoutContext, type DialogVariant, InitialFocusContext, layoutMarks } from './dialogLayout.ts';
import { firstTarget } from './firstTarget.ts';
import { giveRef } from './giveRef.ts';
import { text } from './messages.ts';

export interface KitDialogProps extends Omit<DialogRootProps, 'initialFocus'> {
  variant?: DialogVariant;
  isWideInset?: boolean;
  isAnimated?: boolean;
  /** Where the focus goes first: the main action, or else the first control. */
  initialFocus?: 'primary-action' | 'first-control' | DialogRootProps['initialFocus'];
  /** False: only the dialog's own buttons close it. */
  isDismissable?: boolean;
  onClose?: () => void;
  /** The closing transition has ended, and nothing is left of the dialog. */
  onTransitionStatusChange?: (status: 'unmounted') => void;
}

/** A dialog of the app: while it is open, the window behind it takes no part. */
export function KitDialog({
  variant = 'plain',
  isWideInset = false,
  isAnimated = false,
  initialFocus = variant === 'form' ? 'first-control' : 'primary-action',
  isDismissable = true,
  modal = true,
  onOpenChange,
  onClose,
  onTransitionStatusChange,
  rootStyle,
  backdropStyle,
  ref,
  children,
  ...root
}: KitDialogProps) {
  const [surface] = useState(() => root.className ?? root['aria-label'] ?? 'dialog');
  const primaryAction = useRef<HTMLButtonElement>(null);
  const dialog = useRef<HTMLDivElement>(null);
  const layout = useMemo(() => ({ variant, isWideInset }), [variant, isWideInset]);

  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      if (!element) return;
      dialog.current = element;
      const uncover = modal ? shellCovers.cover({ surface, regions: shellRegions() }) : undefined;
      const release = giveRef(ref, element);
      return () => {
        uncover?.();
        release();
      };
    },
    [modal, surface, ref],
  );

  const still: RootStyle = isAnimated ? {} : { transitionDuration: '0s' };
  const wantsPrimary = initialFocus === 'primary-action';
  const isNamed = wantsPrimary || initialFocus === 'first-control';
  return (
    <DialogRoot
      {...root}
      ref={attach}
      modal={modal}
      disablePointerDismissal={root.disablePointerDismissal ?? !isDismissable}
      initialFocus={
        isNamed ? () => primaryAction.current ?? firstTarget(dialog.current) ?? true : initialFocus
      }
      onOpenChange={(isOpen, change) => {
        if (!isDismissable && change.reason === 'escape-key') return change.cancel();
        onOpenChange?.(isOpen, change);
        if (!isOpen && !change.isCanceled) onClose?.();
      }}
      onOpenChangeComplete={(isOpen) => {
        root.onOpenChangeComplete?.(isOpen);
        if (!isOpen) onTransitionStatusChange?.('unmounted');
      }}
      rootStyle={[still, rootStyle]}
      backdropStyle={[still, backdropStyle]}
    >
      <DialogLayoutContext value={layout}>
        <InitialFocusContext value={wantsPrimary ? primaryAction : null}>{children}</InitialFocusContext>
      </DialogLayoutContext>
    </DialogRoot>
  );
}

const shellRegions = (): ReadonlySet<string> =>
  new Set(
    [...document.querySelectorAll<HTMLElement>('[data-shell-region]')].map(
      (region) => region.dataset['shellRegion'] ?? '',
    ),
  );

interface PartProps {
  children: ReactNode;
  style?: RootStyle;
}

export function KitDialogHeader({ children, style }: PartProps) {
  const layout = useContext(DialogLayoutContext);
  return (
    <header {...composeStyle({ rootClass: 'tamb-dialog__header', styles: style })} {...layoutMarks(layout)}>
      {children}
    </header>
  );
}

type TextSize = 'sm' | 'md' | 'lg' | 'xl' | 'display';

export interface KitDialogTitleProps extends PartProps {
  level?: KitTextLevel;
  size?: TextSize;
  weight?: 'regular' | 'medium' | 'semibold';
}

/** Names the dialog. */
export function KitDialogTitle({
  children,
  style,
  level,
  size = 'lg',
  weight = 'semibold',
}: KitDialogTitleProps) {
  const { titleId: id } = useRequiredContext(DialogContext, 'KitDialogTitle', 'KitDialog');
  const look = {
    as: 'h2',
    id,
    weight,
    color: 'primary',
    className: 'tamb-dialog__title',
    rootStyle: style,
  } as const;
  return level ? (
    <KitText {...look} level={level}>
      {children}
    </KitText>
  ) : (
    <Text {...look} size={size}>
      {children}
    </Text>
  );
}

export interface KitDialogDescriptionProps extends PartProps {
  color?: KitColor;
  dir?: 'auto' | 'ltr' | 'rtl';
  level?: KitTextLevel;
  size?: TextSize;
}

export function KitDialogDescription({
  children,
  style,
  color = 'tertiary',
  dir,
  level,
  size = 'lg',
}: KitDialogDescriptionProps) {
  const { descriptionId: id } = useRequiredContext(DialogContext, 'KitDialogDescription', 'KitDialog');
  const look = { as: 'p', id, color, dir, className: 'tamb-dialog__description', rootStyle: style } as const;
  return level ? (
    <KitText {...look} level={level}>
      {children}
    </KitText>
  ) : (
    <Text {...look} size={size}>
      {children}
    </Text>
  );
}

export function KitDialogBody({ children, style }: PartProps) {
  const { variant, isWideInset } = useContext(DialogLayoutContext);
  const className = [
    'tamb-dialog__body',
    isWideInset && 'tamb-dialog__body--wide',
    `tamb-dialog__body--${variant}`,
  ];
  return (
    <Dialog.Content className={className.filter(Boolean).join(' ')} rootStyle={style} scrollable>
      {children}
    </Dialog.Content>
  );
}

export interface KitDialogCloseProps extends Pick<KitIconButtonProps, 'disabled' | 'onClick'> {
  /** Closes the dialog in the caller's own way. */
  onClose?: () => void;
  style?: RootStyle;
}

export function KitDialogClose({ disabled = false, onClick, onClose, style }: KitDialogCloseProps) {
  const say = useTranslate();
  const { onOpenChange } = useRequiredContext(DialogContext, 'KitDialogClose', 'KitDialog');
  return (
    <KitIconButton
      icon="close"
      shape="circle"
      variant="ghost"
      size="md"
      className="tamb-dialog__close"
      rootStyle={style}
      aria-label={say(text.close)}
      disabled={disabled}
      onClick={(event) => {
        if (onClose) return onClose();
        onClick?.(event);
        onOpenChange(false);
      }}
    />
  );
}
