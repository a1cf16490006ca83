import type { ReactElement, ReactNode } from 'react';
import { Button, type ButtonProps } from '../../../platform/ui-kit/buttons/Button.tsx';
import { KitSurfaceRow } from '../../../platform/app-kit/surface/KitSurface.tsx';
import { Tooltip } from '../../../platform/ui-kit/floating/Tooltip.tsx';
import type { IconName } from '../../../platform/ui-kit/icon/namedIcons.ts';
import './cardActions.css';

/** One answer to a card. */
export interface CardAction {
  /** The button's text, which is also the action's key in its row. */
  label: string;
  onClick(): void;
  variant?: 'primary' | 'secondary' | 'ghost';
  size?: ButtonProps['size'];
  disabled?: boolean;
  pending?: boolean;
  leadingIcon?: IconName;
  tooltip?: ReactNode;
  /** Stands in the button's place. */
  control?: ReactNode;
}

function ActionButton({ action, ...look }: { action: CardAction } & ButtonProps): ReactNode {
  const { label, onClick, variant = 'secondary', disabled, leadingIcon, tooltip, control } = action;
  if (control) return control;
  const button = (
    <Button {...{ variant, leadingIcon }} {...look} disabled={disabled === true} onClick={() => onClick()}>
      {label}
    </Button>
  );
  if (!tooltip) return button;
  // A disabled button hears no pointer, so the box around it carries the tooltip.
  return (
    <Tooltip content={tooltip} openDelay={0}>
      <span className="tamb-card-actions__hint">{button}</span>
    </Tooltip>
  );
}

export interface CardActionButtonProps {
  action: CardAction;
  isCautious?: boolean;
  isSplit?: boolean;
}

export const CardActionButton = ({ action, isCautious, isSplit }: CardActionButtonProps) => (
  <ActionButton
    action={action}
    size={action.size ?? 'md'}
    isPending={action.pending === true}
    tone={isCautious && action.variant === 'primary' ? 'warning' : 'neutral'}
    fullWidth={isSplit}
  />
);

export const CardPlainAction = ({ action, size }: { action: CardAction; size?: ButtonProps['size'] }) => (
  <ActionButton action={action} size={size} tone="neutral" />
);

export interface CardActionRowProps {
  actions: readonly CardAction[];
  layout?: 'trailing' | 'split';
  /** Only in the trailing layout. */
  leading?: ReactNode;
  isCautious?: boolean;
  /** Takes the buttons, and gives what shows in their place. */
  gate?(buttons: ReactElement): ReactNode;
}

/** The answers to a request. In the trailing layout the first action stands at the very end. */
export function CardActionRow({
  actions,
  layout = 'trailing',
  leading,
  isCautious,
  gate,
}: CardActionRowProps) {
  const isSplit = layout === 'split';
  const buttons = (
    <div className="tamb-card-actions" data-layout={layout}>
      {(isSplit ? actions : actions.toReversed()).map((action) => (
        <CardActionButton key={action.label} {...{ action, isCautious, isSplit }} />
      ))}
    </div>
  );
  const shown = gate ? gate(buttons) : buttons;
  return isSplit ? (
    <KitSurfaceRow>{shown}</KitSurfaceRow>
  ) : (
    <KitSurfaceRow leading={leading} trailing={shown} />
  );
}
