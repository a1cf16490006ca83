import { PreviewCard as Primitive } from '@base-ui/react/preview-card';
import { type ReactNode, useState } from 'react';
import { type CardLayerOptions, CardLayerContext, type CardPayload } from './cardLayerContext.ts';
import { createCardOwner } from './cardOwner.ts';
import { CardPopup } from './CardPopup.tsx';
import { CardTrigger } from './CardTrigger.tsx';

/** Many triggers that share one preview card, which moves from one to the next. */
export function PreviewCardLayer({ children, ...options }: CardLayerOptions & { children: ReactNode }) {
  const [handle] = useState(() => Primitive.createHandle<CardPayload>());
  const [owner] = useState(createCardOwner);
  return <CardLayerContext value={{ ...options, handle, owner }}>{children}</CardLayerContext>;
}
PreviewCardLayer.Trigger = CardTrigger;
PreviewCardLayer.Popup = CardPopup;
