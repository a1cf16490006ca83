import { type ReactNode, useCallback, useContext, useMemo, useRef } from 'react';
import { useTranslate } from '../../messages/useTranslate.ts';
import { Dialog } from '../../ui-kit/dialog/Dialog.tsx';
import { DialogRoot, type DialogRootProps, firstControl } from '../../ui-kit/dialog/DialogRoot.tsx';
import { composeStyle, type RootStyle } from '../../ui-kit/styling/composeStyle.ts';
import { DialogContext } from '../../ui-kit/dialog/dialogContext.ts';
import type { KitColor } from '../../ui-kit/styling/kitColor.ts';
import { useRequiredContext } from '../../ui-kit/state/requiredContext.ts';
import { Text } from '../../ui-kit/text/Text.tsx';
import { giveRef } from '../../ui-kit/state/bothRefs.ts';
import { IconButton, type IconButtonProps } from '../../ui-kit/buttons/IconButton.tsx';
import { KitText, type KitTextLevel } from '../text/KitText.tsx';
import './KitDialog.css';
import { DialogLayoutContext, type DialogVariant, InitialFocusContext, layoutMarks } from './dialogLayout.ts';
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

export function KitDialog({
  variant = 'plain',
  isWideInset = false,
  isAnimated = false,
  initialFocus = variant === 'form' ? 'first-control' : 'primary-action',
  isDismissable = true,
  onOpenChange,
  onClose,
  onTransitionStatusChange,
  rootStyle,
  backdropStyle,
  ref,
  children,
  ...root
}: KitDialogProps) {
  const primaryAction = useRef<HTMLButtonElement>(null);
  const dialog = useRef<HTMLDivElement>(null);
  const layout = useMemo(() => ({ variant, isWideInset }), [variant, isWideInset]);

  const attach = useCallback(
    (element: HTMLDivElement | null) => {
      if (!element) return;
      dialog.current = element;
      return giveRef(ref, element);
    },
    [ref],
  );

  const still: RootStyle = isAnimated ? {} : { transitionDuration: '0s' };
  const wantsPrimary = initialFocus === 'primary-action';
  const isNamed = wantsPrimary || initialFocus === 'first-control';
  return (
    <DialogRoot
      {...root}
      ref={attach}
      disablePointerDismissal={root.disablePointerDismissal ?? !isDismissable}
      initialFocus={
        isNamed ? () => primaryAction.current ?? firstControl(dialog.current) ?? true : initialFocus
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

interface HeadingProps extends PartProps {
  level?: KitTextLevel;
  /** In the scale of the design system, for a heading without a level. */
  size?: 'sm' | 'md' | 'lg' | 'xl' | 'display';
}

export interface KitDialogTitleProps extends HeadingProps {
  weight?: 'regular' | 'medium' | 'semibold';
}

/** Names the dialog. */
export function KitDialogTitle({ weight = 'semibold', ...props }: KitDialogTitleProps) {
  const { titleId } = useRequiredContext(DialogContext, 'KitDialogTitle', 'KitDialog');
  const look = { as: 'h2', id: titleId, weight, color: 'primary', className: 'tamb-dialog__title' } as const;
  return <Heading {...props} look={look} />;
}

export interface KitDialogDescriptionProps extends HeadingProps {
  color?: KitColor;
  dir?: 'auto' | 'ltr' | 'rtl';
}

export function KitDialogDescription({ color = 'tertiary', dir, ...props }: KitDialogDescriptionProps) {
  const { descriptionId } = useRequiredContext(DialogContext, 'KitDialogDescription', 'KitDialog');
  const look = { as: 'p', id: descriptionId, color, dir, className: 'tamb-dialog__description' } as const;
  return <Heading {...props} look={look} />;
}

function Heading({ children, style, level, size = 'lg', look }: HeadingProps & { look: HeadingLook }) {
  return level ? (
    <KitText {...look} rootStyle={style} level={level}>
      {children}
    </KitText>
  ) : (
    <Text {...look} rootStyle={style} size={size}>
      {children}
    </Text>
  );
}

interface HeadingLook {
  as: 'h2' | 'p';
  id: string;
  weight?: KitDialogTitleProps['weight'];
  color: KitColor;
  dir?: KitDialogDescriptionProps['dir'];
  className: string;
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

export interface KitDialogCloseProps extends Pick<IconButtonProps, 'disabled' | 'onClick'> {
  /** Closes the dialog in the caller's own way. */
  onClose?: () => void;
  style?: RootStyle;
}

export function KitDialogClose({ disabled = false, onClick, onClose, style }: KitDialogCloseProps) {
  const say = useTranslate();
  const { onOpenChange } = useRequiredContext(DialogContext, 'KitDialogClose', 'KitDialog');
  return (
    <IconButton
      icon="close"
      rounded
      variant="ghost"
      size="md"
      className="ui-dialog-close tamb-dialog__close"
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
