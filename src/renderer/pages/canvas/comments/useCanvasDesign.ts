import { useEffect, useEffectEvent, useState } from 'react';
import type { DesignRect } from '../../../../contracts/bridges/canvasMessages.ts';
import {
  canvasPageMessage,
  type DesignSelection,
  type FollowedPlace,
  MOST_ANNOTATIONS,
} from '../../../../foundation/frames/canvasFrame.ts';
import { agentStoreNames } from '../../../../foundation/model/bots/agentStores.ts';
import { shownValue } from '../../../../foundation/resources/readState.ts';
import { chordsOfPress, isSameChord, type KeyChord } from '../../../../foundation/shortcutKey.ts';
import { addCanvasSelections } from '../../../chat/composer/intake/fillComposer.ts';
import { offerLostWords } from '../../../client/notices/offerLostWords.ts';
import { useShowToast } from '../../../client/notices/Toasts.tsx';
import { composerPlaceOf, slotKeyOf } from '../../../client/send/drafts/slotKeys.ts';
import { useClient } from '../../../client/useClient.tsx';
import type { ContentFrameHandle } from '../../../platform/content-frame/openContentFrame.ts';
import { offerChords } from '../../../platform/input/offeredChords.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';
import { useStore, useStoreSelector } from '../../../platform/stores/useStoreSelector.ts';
import {
  type Annotation,
  canvasAnnotationsOf,
  type CanvasAnnotations,
  type UnfinishedNote,
} from '../annotations.ts';
import { canvasElementLabel } from '../elementLabel.ts';
import { text } from './messages.ts';
import type { CanvasPageTarget } from '../useCanvasPage.ts';

export interface CanvasDesignState {
  /** The file that the Bot has to change. Null for a page that can't be commented on. */
  sourceFile: string | null;
  isActive: boolean;
}

/** The user's comments on a canvas, and the one that is being written. */
export interface CanvasDesign {
  state: CanvasDesignState;
  toggle(): void;
  /** Saves the comment that is being written, or else stops commenting. False when there is nothing to end. */
  leave(): boolean;
  annotations: readonly Annotation[];
  store: CanvasAnnotations;
  agentId: string | null;
  /** Where the comments' subjects are now, by the comments' ids. */
  rects: ReadonlyMap<string, DesignRect>;
  /** A text that was just selected, and can be commented on. */
  offered: DesignSelection | null;
  /** The comment that is being written, and the saved one that it changes. */
  writing: UnfinishedNote | null;
  editing: Annotation | null;
  begin(selection: DesignSelection): void;
  edit(id: string): void;
  write(note: string): void;
  save(): void;
  remove(): void;
  cancel(): void;
  addToChat(): void;
  /** The frame has a new document, which knows nothing yet. */
  noteMounted(): void;
  /** What the user has picked in the frame. */
  take(selection: DesignSelection): void;
  follow(rects: readonly DesignRect[]): void;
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

const commentChord = (isMac: boolean): KeyChord => ({
  key: 'c',
  meta: isMac,
  ctrl: !isMac,
  alt: false,
  shift: true,
});

const noRects: ReadonlyMap<string, DesignRect> = new Map();

export function useCanvasDesign(
  { locator, agentId }: CanvasPageTarget,
  frame: { readonly current: ContentFrameHandle | null },
  /** Then there is nothing to comment on. */
  hasFailed: boolean,
): CanvasDesign {
  const client = useClient();
  const { canvasId } = locator;
  const share = client.canvasShare.handleFor(locator).state;
  const isDeleted = useStoreSelector(share, (state) => shownValue(state)?.deleted === true);
  const canComment = useStoreSelector(share, (state) => {
    if (isDeleted || hasFailed) return false;
    if (locator.kind === 'active-user-store') return true;
    const record = shownValue(state);
    if (!record) return state.status !== 'loading';
    return record.share !== null && !record.share.isForeign;
  });
  const sourceFile = canComment ? `${OWN_CANVASES}/${canvasId}/${agentStoreNames.canvasSourceFile}` : null;
  const say = useTranslate();
  const showToast = useShowToast();
  const store = canvasAnnotationsOf(client);
  const { annotations } = useStore(store.view);
  const [isActive, setIsActive] = useState(false);
  const [rects, setRects] = useState(noRects);
  const [mounts, setMounts] = useState(0);
  const [offered, setOffered] = useState<DesignSelection | null>(null);
  const writing = useStore(store.unfinished).get(canvasId) ?? null;
  const editing = annotations.find(({ id }) => id === writing?.annotationId) ?? null;
  const isMac = client.desktop.initialEnvironment.platform === 'mac';

  useEffect(() => store.setScope(canvasId), [store, canvasId]);
  useEffect(() => {
    const post = frame.current?.post;
    if (mounts === 0 || !post) return;
    post({ type: canvasPageMessage('design'), isActive, places: annotations.map(placeOf) });
  }, [mounts, isActive, annotations, frame]);
  // The Bot has deleted the page, where the comments would be read. So the user is offered their words.
  useEffect(() => {
    if (!isDeleted) return;
    const unfinished = store.unfinished.get().get(canvasId);
    const saved = store.view.get().annotations.filter(({ id }) => id !== unfinished?.annotationId);
    const notes = [...saved.map(({ note }) => note), unfinished?.note.trim()].filter(Boolean);
    store.clear();
    store.setUnfinished(canvasId, null);
    if (notes.length > 0) offerLostWords(client.alert, { words: notes.join('\n\n') });
  }, [isDeleted, store, canvasId, client]);
  const owesHint = isActive && annotations.length === 0 && !offered && !writing;
  useEffect(() => {
    store.setHintOwed(canvasId, canvasId, owesHint);
    return () => store.setHintOwed(canvasId, canvasId, false);
  }, [store, canvasId, owesHint]);

  const setWriting = (next: UnfinishedNote | null) => {
    setOffered(null);
    store.setUnfinished(canvasId, next);
  };
  /** False, and nothing changes, when there is no room for it. */
  const save = (): boolean => {
    const note = writing?.note.trim();
    if (writing && note) {
      if (editing) store.setNote(editing.id, note);
      else if (!store.add(writing.selection, note)) {
        showToast({ kind: 'error', text: say(text.full, { count: MOST_ANNOTATIONS }) });
        return false;
      }
    }
    setWriting(null);
    return true;
  };
  const begin = (selection: DesignSelection) => {
    if (save()) setWriting({ selection, note: '', annotationId: null });
  };
  const toggle = () => {
    if (sourceFile === null) return;
    if (!isActive || save()) setIsActive(!isActive);
  };
  const onKeyDown = useEffectEvent((event: KeyboardEvent) => {
    if (
      event.defaultPrevented ||
      !chordsOfPress(event).some((chord) => isSameChord(chord, commentChord(isMac)))
    )
      return;
    event.preventDefault();
    toggle();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => onKeyDown(event);
    document.addEventListener('keydown', listener);
    const withdraw = offerChords([commentChord(isMac)]);
    return () => {
      document.removeEventListener('keydown', listener);
      withdraw();
    };
  }, [isMac]);

  return {
    state: { sourceFile, isActive },
    toggle,
    leave() {
      if (isDeleted || hasFailed) return false;
      // Words that were typed stay, as they do after a press elsewhere.
      if (offered || writing) save();
      else if (isActive) setIsActive(false);
      else return false;
      return true;
    },
    annotations,
    store,
    agentId,
    rects,
    offered,
    writing,
    editing,
    begin,
    edit(id) {
      const annotation = annotations.find((one) => one.id === id);
      if (annotation && save())
        setWriting({ selection: annotation.selection, note: annotation.note, annotationId: id });
    },
    write: (note) => writing && store.setUnfinished(canvasId, { ...writing, note }),
    save,
    remove() {
      if (editing) store.remove(editing.id);
      setWriting(null);
    },
    cancel: () => setWriting(null),
    addToChat() {
      if (agentId === null || sourceFile === null || !save()) return;
      const slotKey = slotKeyOf(composerPlaceOf(agentId, client.selection.readCurrentSessionId()));
      const selections = store.view.get().annotations.map(({ selection, note }) => ({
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
      if (selection.kind !== 'text') begin(selection);
      else if (save()) setOffered(selection);
    },
    noteMounted: () => setMounts((before) => before + 1),
    follow: (moved) => setRects(new Map(moved.map((rect) => [rect.id, rect]))),
  };
}
