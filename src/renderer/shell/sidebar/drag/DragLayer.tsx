import {
  type Announcements,
  DndContext,
  DragOverlay,
  PointerSensor,
  useDraggable,
  useDroppable,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { type RefObject, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react';
import { createPortal } from 'react-dom';
import type { Texts } from '../../../../foundation/messages/texts.ts';
import { AgentAvatar } from '../../../avatars/AgentAvatar.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { prefersReducedMotion } from '../../../platform/motion/reducedMotion.ts';
import { announce } from '../../../platform/overlays/announcements.ts';
import { text as sectionText } from '../sections/messages.ts';
import { useSidebarInteraction, useSidebarAgent } from '../sidebarContext.ts';
import { sidebarCollisionDetection } from './collision.ts';
import { SidebarDragItem } from './dragItem.ts';
import { text } from './messages.ts';
import { createDragReleaseGuard } from './releaseGuard.ts';
import { useSidebarDrag } from './useSidebarDrag.ts';

interface Marked {
  item: SidebarDragItem;
  element: HTMLElement;
}

const markedOf = (element: HTMLElement | null): Marked[] => {
  const item = element && SidebarDragItem.ofElement(element);
  return element && item ? [{ item, element }] : [];
};

const activation = { activationConstraint: { distance: 6 } };
/** A preview that adds a tile moves all targets below it. */
const measureAllOnResize = { updateMeasurementsFor: [] };

/**
 * Runs the drags of the sidebar from beside its list, not around it, so that the list neither waits for the drag
 * library nor pays for it while it scrolls. Only the pressed element, and the targets of a running drag, are registered.
 */
export function DragLayer({ sidebar }: { sidebar: RefObject<HTMLElement | null> }) {
  const texts = useTexts();
  const overlay = useRef<HTMLDivElement>(null);
  const { gap, keyframes, clearDrag, onDragStart, onDragMove, onDragEnd } = useSidebarDrag(sidebar, overlay);
  const dragged = useSidebarInteraction((state) => state.dragged);
  const [press, setPress] = useState<(Marked & { event: PointerEvent; targets: Marked[] }) | null>(null);
  const [guard] = useState(createDragReleaseGuard);

  useEffect(() => guard.arm(), [guard]);
  useEffect(() => guard.acceptInputs({ activeDrag: dragged, clearDrag }));
  useEffect(() => {
    const root = sidebar.current!;
    const onPress = (event: PointerEvent) => {
      const [source] = markedOf(
        event.target instanceof Element ? event.target.closest<HTMLElement>('[data-drag-kind]') : null,
      );
      if (source && event.button === 0)
        setPress({
          ...source,
          event,
          targets: [...root.querySelectorAll<HTMLElement>('[data-drop-kind]')].flatMap(markedOf),
        });
    };
    root.addEventListener('pointerdown', onPress);
    return () => root.removeEventListener('pointerdown', onPress);
  }, [sidebar]);

  return createPortal(
    <DndContext
      sensors={useSensors(useSensor(PointerSensor, activation))}
      collisionDetection={sidebarCollisionDetection(gap)}
      accessibility={{
        announcements: announcementsIn(texts),
        restoreFocus: false,
        container: unusedLiveRegion,
      }}
      onDragStart={onDragStart}
      onDragMove={onDragMove}
      onDragOver={onDragMove}
      onDragEnd={onDragEnd}
      onDragCancel={clearDrag}
    >
      {press && <Source key={press.event.timeStamp} {...press} />}
      {dragged && press?.targets.map((target) => <Target key={target.item.dndId} {...target} />)}
      <DragOverlay
        dropAnimation={prefersReducedMotion() ? null : { keyframes, duration: 160, sideEffects: null }}
      >
        {dragged && <Ghost ref={overlay} item={dragged} />}
      </DragOverlay>
    </DndContext>,
    document.body,
  );
}

/** Hands the press that it was mounted for to the library's sensor. */
function Source({ item, element, event }: Marked & { event: PointerEvent }) {
  const { setNodeRef, listeners } = useDraggable({ id: item.dndId, data: item.payload });
  const begin = useEffectEvent(() => void listeners?.onPointerDown?.({ nativeEvent: event }));
  useLayoutEffect(() => {
    setNodeRef(element);
    begin();
  }, [setNodeRef, element]);
  return null;
}

function Target({ item, element }: Marked) {
  const { setNodeRef, isOver } = useDroppable({
    id: item.dndId,
    data: item.payload,
    resizeObserverConfig: measureAllOnResize,
  });
  useLayoutEffect(() => setNodeRef(element), [setNodeRef, element]);
  useLayoutEffect(() => {
    element.toggleAttribute('data-over', isOver);
    return () => element.removeAttribute('data-over');
  }, [element, isOver]);
  return null;
}

function Ghost({ item, ref }: { item: SidebarDragItem; ref: RefObject<HTMLDivElement | null> }) {
  const agent = useSidebarAgent(item.id);
  return (
    <div ref={ref} className="tamb-sidebar-ghost" data-kind={item.kind}>
      {agent && item.kind !== 'section' && <AgentAvatar agent={agent} size="lg" />}
      <span>{item.displayName}</span>
    </div>
  );
}

/** The page has one announcer, so the library's own stays outside of the document. */
const unusedLiveRegion = document.createElement('div');

function announcementsIn(texts: Texts): Announcements {
  type Carrier = { data: { current: unknown } };
  const nameOf = ({ data }: Carrier) => {
    const item = SidebarDragItem.read(data.current);
    return item?.displayName ?? texts.say(item?.kind === 'pin-grid' ? sectionText.pinned : sectionText.bots);
  };
  const telling =
    (alone: string, withTarget = alone) =>
    ({ active, over }: { active: Carrier; over?: Carrier | null }) =>
      void announce(
        texts.say(over ? withTarget : alone, { name: nameOf(active), target: over ? nameOf(over) : '' }),
      );
  return {
    onDragStart: telling(text.pickedUp),
    onDragOver: telling(text.overNothing, text.over),
    onDragEnd: telling(text.dropped, text.droppedOn),
    onDragCancel: telling(text.canceled),
  };
}
