export interface Point {
  x: number;
  y: number;
}

const SEARCH_DEPTH = 6;

export function centreOf(element: Element): Point {
  const { x, y, width, height } = element.getBoundingClientRect();
  return { x: x + width / 2, y: y + height / 2 };
}

const isVisible = (picture: HTMLImageElement) => picture.naturalWidth > 0 && picture.checkVisibility();

/** Among the product pictures that stand closest in the document: the one with this address, else the nearest. */
export function findProductImageNear(element: Element, url: string): HTMLImageElement | undefined {
  const from = centreOf(element);
  const distanceTo = (picture: Element) => {
    const { x, y } = centreOf(picture);
    return Math.hypot(x - from.x, y - from.y);
  };
  let ancestor = element.parentElement;
  for (let depth = 0; ancestor && depth < SEARCH_DEPTH; depth++, ancestor = ancestor.parentElement) {
    const pictures = [...ancestor.querySelectorAll<HTMLImageElement>('img[data-image-fit]')].filter(
      isVisible,
    );
    if (pictures.length === 0) continue;
    return (
      pictures.find((picture) => picture.getAttribute('src') === url) ??
      pictures.sort((a, b) => distanceTo(a) - distanceTo(b))[0]
    );
  }
  return undefined;
}
