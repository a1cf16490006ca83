import { useRef } from 'react';
import { KitRoundIconButton } from '../../../platform/app-kit/buttons/KitRoundIconButton.tsx';
import { KitText } from '../../../platform/app-kit/text/KitText.tsx';
import { directionalArrowStep } from '../../../platform/input/readingDirection.ts';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { DialogRoot } from '../../../platform/ui-kit/dialog/DialogRoot.tsx';
import { text } from '../messages.ts';
import './photoOverlay.css';

export interface PhotoOverlayProps {
  photos: readonly string[];
  index: number;
  /** Holds the place of a photo that hasn't loaded. */
  aspectRatio: number;
  /** The product's title. */
  name: string;
  /** Another photo is shown. */
  onShow(index: number): void;
  onClose(): void;
}

/** The photos of a product, as large as the window. */
export function PhotoOverlay({ photos, index, aspectRatio, name, onShow, onClose }: PhotoOverlayProps) {
  const { say, locale } = useTexts();
  const dialog = useRef<HTMLDivElement>(null);
  const step = (by: number) => onShow((index + by + photos.length) % photos.length);
  return (
    <DialogRoot
      open
      ref={dialog}
      initialFocus={dialog}
      onOpenChange={onClose}
      aria-label={name}
      className="tamb-photo-overlay-dialog"
      backdropStyle={{ background: 'color-mix(in srgb, var(--mivren-chrome) 92%, transparent)' }}
    >
      <div
        className="tamb-photo-overlay"
        onKeyDown={({ key }) => {
          const by = directionalArrowStep(key);
          if (by !== null && photos.length > 1) step(by);
        }}
      >
        <img
          key={photos[index]}
          src={photos[index]}
          style={{ aspectRatio: `auto ${aspectRatio}` }}
          alt={name}
          draggable={false}
          referrerPolicy="no-referrer"
          data-enlarged-photo
          onClick={onClose}
        />
        <KitRoundIconButton
          className="tamb-photo-overlay__close"
          icon="x"
          aria-label={say(text.closePhoto)}
          onClick={onClose}
        />
        {photos.length > 1 && (
          <div className="tamb-photo-overlay__steps" data-step>
            <KitRoundIconButton
              icon="chevron-left"
              aria-label={say(text.previousPhoto)}
              onClick={() => step(-1)}
            />
            <KitText numeric aria-live="polite">
              {say(text.photoPosition, {
                number: (index + 1).toLocaleString(locale),
                count: photos.length.toLocaleString(locale),
              })}
            </KitText>
            <KitRoundIconButton
              icon="chevron-right"
              aria-label={say(text.nextPhoto)}
              onClick={() => step(1)}
            />
          </div>
        )}
      </div>
    </DialogRoot>
  );
}
