import {
  type Ref,
  useEffect,
  useEffectEvent,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { FrameLoss } from '../../../contracts/bridges/frameLoss.ts';
import {
  type ContentFrameEvents,
  type ContentFrameHandle,
  contentFrameAttributes,
  followContentFrame,
} from './openContentFrame.ts';
import { scrollByKeys } from './scrollByKeys.ts';

export interface ContentFrameProps extends ContentFrameEvents {
  /**
   * An address in the content's own scheme, such as `tamb-canvas://…`. Another address makes a new frame, and so does
   * another `key`.
   */
  address: string;
  /** Names the frame for assistive technology. */
  title: string;
  className?: string | undefined;
  /** Whether the frame's stage is there to read it, so that keys in the stage scroll it. */
  isRead?: boolean;
  /** Whether it is only looked at, so that a scrollbar would promise what no wheel does. */
  isPreview?: boolean;
  /** Set from the first effect on. */
  ref?: Ref<ContentFrameHandle> | undefined;
}

/**
 * A frame for content that isn't ours: canvases, apps of connectors, visualizations. It fills its parent, and loads
 * anew when moved in the document, unless by `moveBefore`.
 */
export const ContentFrame = (props: ContentFrameProps) => <Frame key={props.address} {...props} />;

function Frame(props: ContentFrameProps) {
  const { address, title, className, isRead = false, isPreview = false, ref, ...events } = props;
  const element = useRef<HTMLIFrameElement>(null);
  const handle = useRef<ContentFrameHandle>(null);
  const [attributes] = useState(() => contentFrameAttributes(address));
  const onMessage = useEffectEvent((message: unknown, frame: ContentFrameHandle) =>
    events.onMessage?.(message, frame),
  );
  const onLost = useEffectEvent((reason: FrameLoss['reason']) => events.onLost?.(reason));

  useLayoutEffect(() => {
    const { frame, stop } = followContentFrame(element.current!, { onMessage, onLost });
    handle.current = frame;
    return stop;
  }, []);
  useImperativeHandle(ref, () => handle.current!, []);
  useEffect(() => (isRead ? scrollByKeys(handle.current!) : undefined), [isRead]);

  return (
    <iframe
      {...attributes}
      ref={element}
      className={className ? `tamb-content-frame ${className}` : 'tamb-content-frame'}
      title={title}
      scrolling={isPreview ? 'no' : undefined}
    />
  );
}
