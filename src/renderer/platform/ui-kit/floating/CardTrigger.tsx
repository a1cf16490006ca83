import { mergeProps } from '@base-ui/react/merge-props';
import { PreviewCard as Primitive } from '@base-ui/react/preview-card';
import {
  type ComponentPropsWithRef,
  type PointerEvent,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useId,
} from 'react';
import { useRequiredContext } from '../state/requiredContext.ts';
import { CardLayerContext, suppressedAttribute } from './cardLayerContext.ts';
import { InstantDismiss } from './instantDismiss.ts';

export interface CardTriggerProps extends Omit<ComponentPropsWithRef<'a'>, 'content' | 'children'> {
  children: ReactElement<{ id?: string }>;
  content: ReactNode;
  /** The id that the layer's `controlledTargetId` names. */
  targetId?: string;
  /** Triggers of one key share their content, so it keeps its state when the card moves. */
  contentKey?: string;
  disabled?: boolean;
  openDelay?: number;
  closeDelay?: number;
  openOnPress?: boolean;
  /** A press closes the card otherwise. */
  keepOpenOnPress?: boolean;
  /** The pointer has left, and the card with it. */
  onHoverEnd?: () => void;
}

export function CardTrigger({
  children,
  content,
  targetId,
  contentKey,
  disabled = false,
  openDelay = 300,
  closeDelay = 100,
  openOnPress = false,
  keepOpenOnPress = openOnPress,
  onHoverEnd,
  ...attributes
}: CardTriggerProps) {
  const { handle, owner, controlledTargetId } = useRequiredContext(
    CardLayerContext,
    'PreviewCardLayer.Trigger',
    'PreviewCardLayer',
  );
  const ownId = useId();
  const triggerId = children.props.id ?? ownId;
  const isSuppressed = useContext(InstantDismiss) || disabled;
  const isWanted = !isSuppressed && targetId !== undefined && targetId === controlledTargetId;

  useEffect(() => {
    if (isSuppressed && owner.owns(triggerId)) handle.close();
  }, [isSuppressed, handle, owner, triggerId]);

  useEffect(() => {
    if (!isWanted) return;
    handle.open(triggerId);
    return () => {
      if (owner.owns(triggerId)) handle.close();
    };
  }, [isWanted, handle, owner, triggerId]);

  const leave = ({ pointerType }: PointerEvent) => {
    if (pointerType === 'touch') return;
    if (owner.owns(triggerId)) owner.afterLoss(onHoverEnd);
    else onHoverEnd?.();
  };
  const stay = () => {
    if (owner.owns(triggerId)) owner.afterLoss(undefined);
  };
  const press = () => {
    if (openOnPress && !isSuppressed) handle.open(triggerId);
    else if (!keepOpenOnPress && owner.owns(triggerId)) handle.close();
  };
  const handlers = { onPointerEnter: stay, onFocus: stay, onPointerLeave: leave, onClick: press };
  return (
    <Primitive.Trigger
      {...mergeProps<'a'>(handlers, attributes)}
      {...{ [suppressedAttribute]: isSuppressed ? '' : undefined }}
      handle={handle}
      payload={{ content, contentKey: contentKey ?? triggerId, triggerId }}
      id={triggerId}
      delay={openDelay}
      closeDelay={closeDelay}
      render={children}
    />
  );
}
