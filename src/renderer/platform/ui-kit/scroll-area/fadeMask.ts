export interface FadeEdges {
  top?: boolean;
  bottom?: boolean;
  start?: boolean;
  end?: boolean;
}

export interface FadeAxes {
  block?: boolean;
  inline?: boolean;
}

/** Content fades out where more of it lies beyond an edge. Without an active edge nothing is masked. */
export function applyFadeMask(element: HTMLElement, edges: FadeEdges, axes: FadeAxes): void {
  const { style } = element;
  for (const name of maskProperties) style.removeProperty(name);
  if (!edges.top && !edges.bottom && !edges.start && !edges.end) return;

  const gradients: string[] = [];
  if (axes.block) {
    gradients.push(
      `linear-gradient(to bottom, rgb(0 0 0 / var(--scroll-fade-top-start-opacity)) 0px, ` +
        `#000 ${edges.top ? 'var(--scroll-fade-top-size)' : '0px'}, ` +
        `#000 calc(100% - ${edges.bottom ? 'var(--scroll-fade-bottom-size)' : '0px'}), ` +
        `rgb(0 0 0 / var(--scroll-fade-bottom-start-opacity)) 100%)`,
    );
  }
  if (axes.inline) {
    gradients.push(
      `linear-gradient(to right, transparent 0px, ` +
        `#000 ${edges.start ? 'var(--scroll-fade-start-size)' : '0px'}, ` +
        `#000 calc(100% - ${edges.end ? 'var(--scroll-fade-end-size)' : '0px'}), transparent 100%)`,
    );
  }
  const image = gradients.join(', ');
  style.setProperty('mask-image', image);
  style.setProperty('-webkit-mask-image', image);
  style.setProperty('mask-size', gradients.map(() => '100% 100%').join(', '));
  style.setProperty('mask-repeat', 'no-repeat');
  if (gradients.length > 1) {
    style.setProperty('mask-composite', 'intersect');
    style.setProperty('-webkit-mask-composite', 'source-in');
  }
}

const maskProperties = [
  'mask-image',
  '-webkit-mask-image',
  'mask-size',
  'mask-repeat',
  'mask-composite',
  '-webkit-mask-composite',
];
