import { type ReactNode, useRef, useState } from 'react';
import { KitRoundIconButton } from '../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { directionalArrowStep } from '../../platform/input/readingDirection.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { DialogRoot } from '../../platform/ui-kit/dialog/DialogRoot.tsx';
import { text } from './messages.ts';
import { usePrefetchMedia } from '../resolution/useResolvedMedia.ts';
import './lightbox.css';
import { LightboxItem } from './LightboxItem.tsx';
import { useLightboxKeys } from './useLightboxKeys.ts';

export interface LightboxProps {
  isOpen: boolean;
  sources: readonly string[];
  /** This and the next two lists have an element for each source, in the same order. */
  captions?: readonly string[];
  accessibleNames?: readonly string[];
  downloadNames: readonly string[];
  startIndex?: number;
  autoPlay?: boolean;
  /** Fills its parent, which handles Escape itself. */
  isEmbedded?: boolean;
  /** Null for a caption that is plain text. */
  renderCaption?(caption: string): ReactNode;
  onClose(): void;
}

export function Lightbox(props: LightboxProps) {
  const say = useTranslate();
  const dialog = useRef<HTMLDivElement>(null);
  if (!props.isOpen) return null;
  const body = <LightboxBody key={props.startIndex} {...props} />;
  if (props.isEmbedded) return body;
  return (
    <DialogRoot
      open
      onOpenChange={props.onClose}
      ref={dialog}
      // The dialog itself takes the focus, since its controls change with the items.
      initialFocus={dialog}
      aria-label={say(text.viewer)}
      className="tamb-lightbox-dialog"
      backdropStyle={{ background: 'color-mix(in srgb, var(--mivren-chrome) 94%, transparent)' }}
    >
      {body}
    </DialogRoot>
  );
}

function LightboxBody(props: LightboxProps) {
  const {
    sources,
    captions,
    accessibleNames,
    downloadNames,
    startIndex = 0,
    autoPlay = false,
    onClose,
  } = props;
  const say = useTranslate();
  const root = useRef<HTMLDivElement>(null);
  const [index, setIndex] = useState(startIndex);
  const total = sources.length;
  const indexAfter = (step: number) => (index + step + total) % total;
  const move = (step: number) => {
    root.current?.closest<HTMLElement>('[role="dialog"]')?.focus();
    setIndex(indexAfter(step));
  };
  usePrefetchMedia(total > 1 ? [sources[indexAfter(1)] ?? '', sources[indexAfter(-1)] ?? ''] : []);

  const itemKeys = useRef<((event: KeyboardEvent) => void) | null>(null);
  useLightboxKeys(root, (event) => {
    itemKeys.current?.(event);
    const step = directionalArrowStep(event.key);
    if (event.defaultPrevented || step === null || total < 2) return;
    event.preventDefault();
    move(step);
  });

  const downloadName = downloadNames[index] ?? '';
  const caption = captions?.[index] ?? '';
  return (
    <div ref={root} className="tamb-lightbox">
      <LightboxItem
        key={index}
        source={sources[index] ?? ''}
        name={accessibleNames?.[index] || caption || downloadName}
        keysRef={itemKeys}
        {...{ downloadName, autoPlay, onClose }}
      />
      {total > 1 && (
        <div className="tamb-lightbox__steps" data-step>
          <KitRoundIconButton
            icon="chevron-left"
            aria-label={say(text.previous)}
            onClick={() => setIndex(indexAfter(-1))}
          />
          <KitRoundIconButton
            icon="chevron-right"
            aria-label={say(text.next)}
            onClick={() => setIndex(indexAfter(1))}
          />
        </div>
      )}
      <LightboxCaption {...{ caption, index, total }} renderCaption={props.renderCaption} />
    </div>
  );
}

interface LightboxCaptionProps extends Pick<LightboxProps, 'renderCaption'> {
  caption: string;
  index: number;
  total: number;
}

function LightboxCaption({ caption, index, total, renderCaption }: LightboxCaptionProps) {
  const say = useTranslate();
  return (
    <p className="tamb-lightbox__caption" aria-live="polite">
      {caption && <bdi>{renderCaption?.(caption) ?? caption}</bdi>}
      {caption && total > 1 && <span aria-hidden>·</span>}
      {total > 1 && <span>{say(text.position, { position: index + 1, total })}</span>}
    </p>
  );
}
