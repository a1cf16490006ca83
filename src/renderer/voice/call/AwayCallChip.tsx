import { type ReactNode, useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { focusOpenComposer } from '../../chat/composer/intake/fillComposer.ts';
import { VoiceCallPhases } from '../../client/speech/calls/callPhases.ts';
import { useClient } from '../../client/useClient.tsx';
import { useNavigationRuntime } from '../../platform/navigation/views/NavigationProvider.tsx';
import { usePortalContainer } from '../../platform/overlays/overlayLayer.tsx';
import { topSurface } from '../../platform/overlays/openStack.ts';
import { isOutOfSight } from '../../platform/overlays/outOfSight.ts';
import { useLayer } from '../../platform/overlays/useLayer.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { VoiceCallChip } from '../VoiceCallChip.tsx';

const looking = createPollingPolicy({ name: 'voice-call-controls', intervalMs: 500, leading: false });

const hasControlsInSight = () =>
  [...document.querySelectorAll('.tamb-voice-call, .tamb-chat-header [data-voice-call-chip]')].some(
    (control) => !isOutOfSight(control),
  );

const isQuestionOpen = () => topSurface()?.closest('[role="alertdialog"]') != null;

const latestDialog = () => [...document.querySelectorAll('[role="dialog"]')].at(-1);

/** Sends Escape as the user would, so that a dialog which must stay can refuse. */
const closeTopDialog = () =>
  topSurface()
    ?.closest('[role="dialog"]')
    ?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));

/** The way back to a call from wherever no chat is in sight, so that nobody forgets that the microphone is open. */
export function AwayCallChip() {
  const client = useClient();
  const { store } = useNavigationRuntime();
  const call = useStore(client.voiceCalls.snapshots);
  const isUnderway = VoiceCallPhases.isCallUnderway(call?.phase);
  const [isAway, setAway] = useState(false);
  const [isBehindQuestion, setBehindQuestion] = useState(false);
  const [isOverWindowView, setOverWindowView] = useState(false);
  const [latest, setLatest] = useState<{ dialog?: Element | undefined; turn: number }>({ turn: 0 });
  useEffect(() => {
    if (!isUnderway) return;
    const run = looking.start(async () => {
      const isAsked = isQuestionOpen();
      setBehindQuestion(isAsked);
      setOverWindowView(document.querySelector('.tamb-settings-dialog') !== null);
      const dialog = latestDialog();
      setLatest((was) => (was.dialog === dialog ? was : { dialog, turn: was.turn + 1 }));
      // What lies under a question can still be read.
      setAway((wasAway) => (isAsked ? wasAway : !hasControlsInSight()));
    });
    return () => {
      run.dispose();
      setAway(false);
    };
  }, [isUnderway]);
  useEffect(() => {
    if (!isAway) return;
    // For the styles: asked by ":root:has()", the browser would style the whole page anew at each change in it.
    const { dataset } = document.documentElement;
    dataset.callAway = '';
    return () => {
      delete dataset.callAway;
      // The focus may have been on the chip, which has gone now.
      if (document.activeElement === document.body && hasControlsInSight()) focusOpenComposer(client);
    };
  }, [isAway, client]);
  if (!call || !isAway) return null;
  const onPress = () => {
    // The request for the chat closes views, and with them their dialogs. All other dialogs would stay over it.
    if (!store.getCanonicalSnapshot().surfaces.overlay?.committed[0]) closeTopDialog();
  };
  return (
    // Mounted anew above each dialog that opens, which hides what was there, from screen readers too.
    <OnTop key={latest.turn} isOverWindowView={isOverWindowView}>
      <VoiceCallChip {...{ call, isBehindQuestion, onPress }} />
    </OnTop>
  );
}

/** Lies over all that was open when it was mounted. */
function OnTop({ isOverWindowView, children }: { isOverWindowView: boolean; children: ReactNode }) {
  const container = usePortalContainer();
  const layer = useLayer('popover', true);
  return createPortal(
    <div
      className="tamb-voice-call-away"
      data-over-window-view={isOverWindowView || undefined}
      style={layer.style}
    >
      {children}
    </div>,
    container ?? document.body,
  );
}
