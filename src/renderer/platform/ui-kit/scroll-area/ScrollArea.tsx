import { type AriaRole, type ReactNode, type RefObject, useLayoutEffect, useRef } from 'react';
import { composeStyle, type RootStyle } from '../styling/composeStyle.ts';
import { ScrollAreaController } from './controller.ts';
import { applyFadeMask, type FadeEdges } from './fadeMask.ts';
import './scrollArea.css';

export interface ScrollAreaProps {
  children: ReactNode;
  className?: string;
  rootStyle?: RootStyle;
  /** A "region" holds text to read, so the keyboard reaches and scrolls it. */
  role?: AriaRole;
  'aria-label'?: string;
  'aria-labelledby'?: string;
  maxHeight?: number | string;
  direction?: 'vertical' | 'horizontal' | 'both';
  /** "hover" shows the scrollbar while the pointer is over the area. */
  scrollbarVisibility?: 'hover' | 'always' | 'never';
}

/** Scrolls its content under a thin scrollbar, and fades it out where more of it lies beyond an edge. */
export function ScrollArea({
  children,
  className,
  rootStyle,
  maxHeight,
  direction = 'vertical',
  scrollbarVisibility = 'hover',
  ...semantics
}: ScrollAreaProps) {
  const viewport = useRef<HTMLDivElement>(null);
  const content = useRef<HTMLDivElement>(null);
  const verticalBar = useRef<HTMLDivElement>(null);
  const horizontalBar = useRef<HTMLDivElement>(null);
  const isVertical = direction !== 'horizontal';
  const isHorizontal = direction !== 'vertical';

  useLayoutEffect(() => {
    const edges: FadeEdges = {};
    const fade = (changed: FadeEdges) => {
      Object.assign(edges, changed);
      applyFadeMask(viewport.current!, edges, { block: isVertical, inline: isHorizontal });
    };
    const controllers: ScrollAreaController[] = [];
    const control = (
      axis: 'vertical' | 'horizontal',
      bar: RefObject<HTMLDivElement | null>,
      onFadeEdgesChange: (atStart: boolean, atEnd: boolean) => void,
    ) => {
      const controller = new ScrollAreaController({
        viewport: viewport.current!,
        content: content.current!,
        scrollbar: bar.current!,
        thumb: bar.current!.firstElementChild as HTMLElement,
        direction: axis,
        mapVerticalWheelToHorizontal: !isVertical,
        onFadeEdgesChange,
      });
      controller.attach();
      controllers.push(controller);
    };
    if (isVertical) control('vertical', verticalBar, (top, bottom) => fade({ top, bottom }));
    if (isHorizontal) control('horizontal', horizontalBar, (start, end) => fade({ start, end }));
    return () => {
      for (const controller of controllers) controller.detach();
    };
  }, [isVertical, isHorizontal]);

  return (
    <div
      {...composeStyle({ rootClass: 'ui-scroll-area', styles: rootStyle, className })}
      data-direction={direction}
      data-scrollbar-visibility={scrollbarVisibility}
    >
      <div
        {...semantics}
        ref={viewport}
        className="ui-scroll-area__viewport"
        data-native-scrollbar="none"
        // Only a region takes the focus itself. Other areas hold something that does, and follow it.
        tabIndex={semantics.role === 'region' ? 0 : undefined}
        style={{ maxHeight }}
      >
        <div ref={content} className="ui-scroll-area__content">
          {children}
        </div>
      </div>
      {isVertical && <Scrollbar ref={verticalBar} axis="vertical" />}
      {isHorizontal && <Scrollbar ref={horizontalBar} axis="horizontal" />}
    </div>
  );
}

const Scrollbar = ({
  ref,
  axis,
}: {
  ref: RefObject<HTMLDivElement | null>;
  axis: 'vertical' | 'horizontal';
}) => (
  <div ref={ref} className="ui-scroll-area__scrollbar" data-axis={axis} aria-hidden>
    <div className="ui-scroll-area__thumb" />
  </div>
);
