import { useEffect, useEffectEvent, useState } from 'react';
import {
  canvasPageMessage,
  type DesignSelection,
  type FollowedPlace,
  type HostChord,
  MOST_ANNOTATIONS,
} from '../../../../foundation/frames/canvasFrame.ts';
import { agentStoreNames } from '../../../../foundation/model/bots/agentStores.ts';
import { shortcutKeyOf } from '../../../../foundation/shortcutKey.ts';
import { addCanvasSelections } from '../../../chat/composer/intake/fillComposer.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { composerPlaceOf, slotKeyOf } from '../../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { ContentFrameHandle } from '../../../platform/content-frame/openContentFrame.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { type Annotation, canvasAnnotationsOf, type CanvasAnnotations } from '../annotations.ts';
import { canvasElementLabel } from '../elementLabel.ts';
import type { DesignRect, HostShortcut } from '../frameMessages.ts';
import { text } from '../messages.ts';
import type { CanvasPageTarget } from '../useCanvasPage.ts';

export interface CanvasDesignState {
  /** What the Bot has to change. Null for a page that can't be commented on. */
  sourceFile: string | null;
  isActive: boolean;
}

/** The user's comments on a canvas, and the one that is being written. */
export interface CanvasDesign {
  state: CanvasDesignState;
  toggle(): void;
  /** Ends what is under way. False when nothing is. */
  leave(): boolean;
  annotations: readonly Annotation[];
  store: CanvasAnnotations;
  agentId: string | null;
  /** Where the comments' subjects are now, by the comments' ids. */
  rects: ReadonlyMap<string, DesignRect>;
  pick: DesignSelection | null;
  editing: Annotation | null;
  edit(id: string): void;
  save(note: string): void;
  remove(): void;
  cancel(): void;
  addToChat(): void;
  /** From the frame. */
  take(selection: DesignSelection): void;
  follow(rects: readonly DesignRect[]): void;
  takeShortcut(shortcut: HostShortcut): void;
}

const [OWN_CANVASES] = agentStoreNames.canvasRoots;

const placeOf = ({ id, selection }: Annotation): FollowedPlace => {
  const { path, textOffset, text: picked } = selection;
  return {
    id,
    path,
    text: textOffset === undefined ? undefined : { offset: textOffset, length: picked.length },
  };
};

const noRects: ReadonlyMap<string, DesignRect> = new Map();

export function useCanvasDesign(
  { locator: { canvasId }, agentId }: CanvasPageTarget,
  frame: { readonly current: ContentFrameHandle | null },
  isShown: boolean,
): CanvasDesign {
  const client = useClient();
  const say = useTranslate();
  const showToast = useShowToast();
  const store = canvasAnnotationsOf(client);
  const { annotations } = useStore(store.view);
  const [isActive, setIsActive] = useState(false);
  const [rects, setRects] = useState(noRects);
  const [pick, setPick] = useState<DesignSelection | null>(null);
  const [editingId, setEditingId] = useState<string | null>(null);
  const isMac = client.desktop.initialEnvironment.platform === 'mac';
  const chord: HostChord = { key: 'c', meta: isMac, ctrl: !isMac, alt: false, shift: true };

  useEffect(() => store.setScope(canvasId), [store, canvasId]);
  useEffect(() => {
    const post = frame.current?.post;
    if (!isShown || !post) return;
    post({ type: canvasPageMessage('chords'), chords: [chord] });
    post({ type: canvasPageMessage('design'), isActive, places: annotations.map(placeOf) });
    // oxlint-disable-next-line react-hooks/exhaustive-deps
  }, [isShown, isActive, annotations, frame]);
  const owesHint = isActive && annotations.length === 0 && !pick;
  useEffect(() => {
    store.setHintOwed(canvasId, canvasId, owesHint);
    return () => store.setHintOwed(canvasId, canvasId, false);
  }, [store, canvasId, owesHint]);

  const cancel = () => {
    setPick(null);
    setEditingId(null);
  };
  const toggle = () => {
    cancel();
    setIsActive((before) => !before);
  };
  /** A key event's own members can't be spread. */
  const takeShortcut = (press: HostShortcut) => {
    const isHeld = press.metaKey === chord.meta && press.ctrlKey === chord.ctrl;
    const isToggle = isHeld && press.shiftKey && !press.altKey && shortcutKeyOf(press) === chord.key;
    if (isToggle) toggle();
    return isToggle;
  };
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => takeShortcut(event) && event.preventDefault());
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    document.addEventListener('keydown', listener);
    return () => document.removeEventListener('keydown', listener);
  }, []);

  const editing = annotations.find(({ id }) => id === editingId) ?? null;
  const sourceFile = `${OWN_CANVASES}/${canvasId}/${agentStoreNames.canvasSourceFile}`;
  return {
    state: { sourceFile, isActive },
    toggle,
    leave() {
      if (pick || editing) cancel();
      else if (isActive) setIsActive(false);
      else return false;
      return true;
    },
    annotations,
    store,
    agentId,
    rects,
    pick,
    editing,
    edit(id) {
      setPick(null);
      setEditingId(id);
    },
    save(note) {
      if (editing) store.setNote(editing.id, note);
      else if (pick && !store.add(pick, note))
        return showToast({ kind: 'error', text: say(text.full, { count: MOST_ANNOTATIONS }) });
      cancel();
    },
    remove() {
      if (editing) store.remove(editing.id);
      cancel();
    },
    cancel,
    addToChat() {
      if (agentId === null) return;
      const slotKey = slotKeyOf(composerPlaceOf(agentId, client.selection.readCurrentSessionId()));
      const selections = annotations.map(({ selection, note }) => ({
        label: canvasElementLabel(selection),
        sourceFile,
        note,
        selection: selection.text,
      }));
      addCanvasSelections(client, slotKey, selections);
      store.clear();
      setIsActive(false);
      showToast({ kind: 'success', text: say(text.added) });
    },
    take(selection) {
      if (!isActive) return;
      setEditingId(null);
      setPick(selection);
    },
    follow: (moved) => setRects(new Map(moved.map((rect) => [rect.id, rect]))),
    takeShortcut,
  };
}
