import { useLayoutEffect, useState } from 'react';
import { structuralEquals } from '../../../../foundation/resources/structuralEquals.ts';
import type { Size } from './marks.ts';

export interface ImageLayout {
  /** The image within its positioned parent. */
  box: Size & { left: number; top: number };
  bounds: Size;
}

function layoutOf(image: HTMLElement): ImageLayout | null {
  const {
    offsetParent: parent,
    offsetLeft: left,
    offsetTop: top,
    offsetWidth: width,
    offsetHeight: height,
  } = image;
  if (!parent || width === 0 || height === 0) return null;
  return {
    box: { left, top, width, height },
    bounds: { width: parent.clientWidth, height: parent.clientHeight },
  };
}

export function useImageLayout(image: HTMLElement | null): ImageLayout | null {
  const [layout, setLayout] = useState<ImageLayout | null>(null);
  useLayoutEffect(() => {
    if (!image) return;
    const sizes = new ResizeObserver(() => {
      const next = layoutOf(image);
      setLayout((old) => (structuralEquals(old, next) ? old : next));
    });
    sizes.observe(image);
    if (image.offsetParent) sizes.observe(image.offsetParent);
    return () => sizes.disconnect();
  }, [image]);
  return image && layout;
}
