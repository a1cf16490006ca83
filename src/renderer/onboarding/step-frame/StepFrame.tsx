import type { CSSProperties, ReactNode, Ref } from 'react';
import '../../platform/app-kit/buttons/largeActions.css';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Button, type ButtonProps } from '../../platform/ui-kit/buttons/Button.tsx';
import { text } from '../messages.ts';

/** One step. While it leaves, it can only be seen. */
export const StepStage = ({
  isExiting = false,
  headingId,
  children,
}: {
  isExiting?: boolean;
  headingId: string;
  children: ReactNode;
}) => (
  <div
    className="tamb-onboarding__step"
    data-exiting={isExiting || undefined}
    aria-hidden={isExiting || undefined}
    inert={isExiting}
  >
    <main aria-labelledby={headingId}>{children}</main>
  </div>
);

const StepHeading = ({ headingId, title }: { headingId: string; title: string }) => (
  <h1 className="tamb-onboarding__heading" id={headingId}>
    {title}
  </h1>
);

const HEADING_Y_PX = -200;

/** What all steps have in common: a heading, the content that is pinned around the middle below it, and the footer. */
export const StepFrame = ({
  headingId,
  title,
  lead,
  className,
  hasScreen = false,
  footer,
  children,
}: {
  headingId: string;
  title: string;
  lead?: string;
  className?: string;
  /** Whether the Bot works on its screen, which can't be narrower. */
  hasScreen?: boolean;
  footer: ReactNode;
  children?: ReactNode;
}) => (
  <>
    <div
      className={className ? `tamb-onboarding__scene ${className}` : 'tamb-onboarding__scene'}
      data-has-screen={hasScreen || undefined}
    >
      <div className="tamb-onboarding__middle">
        <ScenePin y={HEADING_Y_PX} pin="top" width={640}>
          <StepHeading {...{ headingId, title }} />
          {lead && <p className="tamb-onboarding__lead">{lead}</p>}
        </ScenePin>
        {children}
      </div>
    </div>
    <div className="tamb-onboarding__footer tamb-large-actions">{footer}</div>
  </>
);

export interface ScenePinProps {
  /** From the middle of the scene to the middle of the element. */
  x?: number;
  /** From the middle of the scene to the element's middle, or to its top. */
  y: number;
  pin?: 'center' | 'top';
  /** At most: a narrow window has less. */
  width?: number | string;
  className?: string;
  style?: CSSProperties;
  ariaHidden?: boolean;
  children: ReactNode;
}

export const ScenePin = ({
  x = 0,
  y,
  pin = 'center',
  width,
  className = '',
  style,
  ariaHidden,
  children,
}: ScenePinProps) => (
  <div
    className={`tamb-onboarding__pin ${className}`}
    aria-hidden={ariaHidden}
    style={{
      ...style,
      width: typeof width === 'number' ? `min(${width}px, 100cqw)` : width,
      translate: `calc(${x}px * var(--row-fit) - 50%) calc(${y}px - ${pin === 'top' ? 0 : 50}%)`,
    }}
  >
    {children}
  </div>
);

export interface StepFooterProps {
  forwardLabel?: string;
  forwardVariant?: ButtonProps['variant'];
  /** False where the content takes the focus. */
  isFocused?: boolean;
  forwardRef?: Ref<HTMLButtonElement>;
  onForward: () => void;
  onBack?: (() => void) | undefined;
}

export function StepFooter({
  forwardLabel,
  forwardVariant = 'primary',
  isFocused = true,
  forwardRef,
  onForward,
  onBack,
}: StepFooterProps) {
  const say = useTranslate();
  return (
    <>
      <Button
        ref={forwardRef}
        data-step
        size="lg"
        variant={forwardVariant}
        autoFocus={isFocused}
        onClick={onForward}
      >
        {forwardLabel ?? say(text.next)}
      </Button>
      {onBack && (
        <Button size="lg" variant="ghost" onClick={onBack}>
          {say(text.back)}
        </Button>
      )}
    </>
  );
}
