import { type KeyboardEvent, useState } from 'react';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import {
  type Candidate,
  type Crop,
  clampCrop,
  MAX_ZOOM,
  MIN_ZOOM,
  screenScaleOf,
  VIEWPORT_PX,
} from './crop.ts';
import './cropStage.css';
import { text } from './messages.ts';
import { createPanGesture, type Movement, panCrop } from './pan.ts';

const KEY_STEP_PX = 12;
const ZOOM_PER_WHEEL_PX = 0.002;
const movementOfKey: Readonly<Record<string, Movement>> = {
  ArrowLeft: { x: -KEY_STEP_PX, y: 0 },
  ArrowRight: { x: KEY_STEP_PX, y: 0 },
  ArrowUp: { x: 0, y: -KEY_STEP_PX },
  ArrowDown: { x: 0, y: KEY_STEP_PX },
};

export interface CropStageProps {
  candidate: Candidate;
  /** Takes a change, not a value: several moves may come before the next render. */
  onCrop(change: (crop: Crop) => Crop): void;
}

/** A picture behind a round window, to be moved and zoomed. */
export function CropStage({ candidate: { source, crop }, onCrop }: CropStageProps) {
  const say = useTranslate();
  const [gesture] = useState(createPanGesture);
  const pan = (movement: Movement | null) => movement && onCrop((now) => panCrop(source, now, movement));
  const zoomTo = (zoomOf: (zoom: number) => number) =>
    onCrop((now) => clampCrop(source, { ...now, zoom: zoomOf(now.zoom) }));
  const panByKey = (event: KeyboardEvent) => {
    const movement = movementOfKey[event.key];
    if (!movement) return;
    event.preventDefault();
    pan(movement);
  };

  const scale = screenScaleOf(source, crop.zoom);
  const offsetOf = (center: number) => `${VIEWPORT_PX / 2 - center * scale}px`;
  return (
    <div className="tamb-crop-stage" style={{ width: VIEWPORT_PX }}>
      <div
        className="tamb-crop-stage__viewport"
        role="application"
        aria-label={say(text.cropArea)}
        tabIndex={0}
        onKeyDown={panByKey}
        onWheel={({ deltaY }) => zoomTo((zoom) => zoom - deltaY * ZOOM_PER_WHEEL_PX)}
        onPointerDown={(event) => {
          if (event.button !== 0) return;
          event.currentTarget.setPointerCapture(event.pointerId);
          gesture.begin(event);
        }}
        onPointerMove={(event) => pan(gesture.move(event))}
        onLostPointerCapture={gesture.end}
      >
        <img
          src={source.dataUrl}
          alt=""
          draggable={false}
          style={{
            width: source.width * scale,
            height: source.height * scale,
            translate: `${offsetOf(crop.centerX)} ${offsetOf(crop.centerY)}`,
          }}
        />
      </div>
      <div className="tamb-crop-stage__zoom">
        <Icon name="zoom-out" />
        <input
          type="range"
          aria-label={say(text.zoom)}
          min={MIN_ZOOM}
          max={MAX_ZOOM}
          step={0.05}
          value={crop.zoom}
          onChange={({ target: { valueAsNumber } }) => zoomTo(() => valueAsNumber)}
        />
        <Icon name="zoom-in" />
      </div>
    </div>
  );
}
