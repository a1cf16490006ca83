import {
  type KeyboardEvent,
  type ReactNode,
  type SyntheticEvent,
  use,
  useEffect,
  useEffectEvent,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { IconButton } from '../../platform/ui-kit/buttons/IconButton.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { isKeyHandled, markKeyHandled } from '../../platform/input/unusedEscape.ts';
import { isCharacterKey } from '../../platform/input/characterKey.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { FocusGuard } from './FocusGuard.tsx';
import { stageMarkers } from './markers.ts';
import { text } from './messages.ts';
import { useOverlayStack } from './overlayStack.ts';
import { type PresentedStage, presentStage } from './presentStage.ts';
import { StageDockContext } from './stageDock.ts';
import { StageInvokerContext } from './useCardStage.tsx';
import './cardStage.css';
import { isComposingKey } from '../../platform/input/composingKey.ts';

export interface CardStageProps {
  title: string;
  subtitle?: ReactNode;
  /** Begins the header with an arrow of this name. It leads out of the stage, unless it goes back within. */
  arrow?: { label: string; goBack?: (() => void) | undefined } | undefined;
  /** Stands before the close button. */
  actions?: ReactNode;
  /** Takes the place of title, actions and close button. The element with `titleId` names the stage. */
  header?: (parts: { titleId: string; dismiss(): void }) => ReactNode;
  /** `page` is one narrow column. */
  size?: 'wide' | 'page' | 'small';
  /** Takes Escape in place of closing, while there is a step to go back. */
  onBack?: (() => void) | undefined;
  /** Called as the way out begins. */
  onClosing?: () => void;
  /** Called once the stage has left. */
  onClose(): void;
  /** Fills the stage below its header, and does its own scrolling. `@container stage` tells its width. */
  children: ReactNode;
}

/** A component, so that the stage itself hands no function that reads its refs to another while it renders. */
const OwnHeader = ({
  header,
  ...parts
}: Parameters<NonNullable<CardStageProps['header']>>[0] & {
  header: NonNullable<CardStageProps['header']>;
}) => header(parts);

/** React passes events up through portals, but what happens here is nothing to the message that holds the card. */
const keep = (event: SyntheticEvent) => event.stopPropagation();
const keepPlainKeys = (event: KeyboardEvent) => {
  if (!['Tab', 'Escape'].includes(event.key) && !event.ctrlKey && !event.metaKey) keep(event);
};
/** With the chat's composer below, typed text goes there. Above the chat, the space bar pages through what is shown. */
const keepKeysButWords = (event: KeyboardEvent) => {
  const isInChat = event.target instanceof Element && event.target.closest('.tamb-page-dock') !== null;
  if ((event.key === ' ' && !isInChat) || !isCharacterKey(event.nativeEvent)) keepPlainKeys(event);
};

/** The large view of a card, over the conversation. Cards open it by `useCardStage`. */
export function CardStage({
  title,
  subtitle,
  arrow,
  actions,
  header,
  size = 'wide',
  onBack,
  onClosing: onLeaving,
  onClose,
  children,
}: CardStageProps) {
  const say = useTranslate();
  const titleId = useId();
  const { isTop, ariaModal } = useOverlayStack({ modal: true });
  const givenInvoker = use(StageInvokerContext);
  const [invoker] = useState(givenInvoker ?? document.activeElement);
  const stage = useRef<HTMLDivElement>(null);
  const presented = useRef<PresentedStage>(null);
  const onClosed = useEffectEvent(onClose);
  const dock = use(StageDockContext);
  const onClosing = useEffectEvent(() => {
    dock?.onClosing?.();
    onLeaving?.();
  });

  useLayoutEffect(() => {
    if (!stage.current) return undefined;
    presented.current = presentStage({
      stage: stage.current,
      invoker,
      isTop,
      onClosing: () => onClosing(),
      onClosed: () => onClosed(),
    });
    return presented.current.dispose;
  }, [invoker, isTop]);

  const onKeyDown = useEffectEvent((event: globalThis.KeyboardEvent) => {
    if (event.key !== 'Escape' || isKeyHandled(event) || isComposingKey(event) || !isTop()) return;
    markKeyHandled(event);
    const goBack = dock?.onBack ?? onBack;
    if (goBack) goBack();
    else presented.current?.close();
  });
  useEffect(() => {
    const listener = (event: globalThis.KeyboardEvent) => onKeyDown(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, []);

  const dismiss = () => presented.current?.close();
  return (
    <div
      ref={stage}
      className="tamb-card-stage"
      role="dialog"
      aria-modal={ariaModal}
      aria-labelledby={titleId}
      // The stage has the focus at first. If Tab couldn't reach it, dialogs would return the focus to the guard inside.
      tabIndex={0}
      data-size={size}
      data-docked={dock ? '' : undefined}
      {...{ [stageMarkers.stage]: '' }}
      onDoubleClick={keep}
      onWheel={keep}
      onKeyDown={dock ? keepKeysButWords : keepPlainKeys}
    >
      <FocusGuard />
      <div className="tamb-card-stage__layer">
        <StageDockContext value={null}>
          {header ? (
            <OwnHeader {...{ header, titleId, dismiss }} />
          ) : (
            <header className="tamb-card-stage__header">
              {arrow && (
                <IconButton
                  variant="ghost"
                  // A step only while the arrow leads back within the stage: otherwise it closes the stage.
                  data-step={arrow.goBack && ''}
                  icon="arrow-left"
                  aria-label={arrow.label}
                  onClick={arrow.goBack ?? dismiss}
                />
              )}
              <div className="tamb-card-stage__titles">
                <KitText as="h2" id={titleId} level="heading3" truncate>
                  <bdi>{title}</bdi>
                </KitText>
                {subtitle && (
                  <KitText level="label" color="tertiary" truncate>
                    {subtitle}
                  </KitText>
                )}
              </div>
              {actions}
              <IconButton variant="ghost" icon="x" aria-label={say(text.close)} onClick={dismiss} />
            </header>
          )}
          <div className="tamb-card-stage__body">{children}</div>
        </StageDockContext>
        {dock?.content}
      </div>
      <FocusGuard />
    </div>
  );
}
