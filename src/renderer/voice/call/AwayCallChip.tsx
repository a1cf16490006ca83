import { useEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { createPollingPolicy } from '../../../foundation/timing/polling.ts';
import { focusOpenComposer } from '../../chat/composer/intake/fillComposer.ts';
import { VoiceCallPhases } from '../../client/speech/calls/callPhases.ts';
import { useClient } from '../../client/useClient.tsx';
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

/** The way back to a call from wherever no chat is in sight. Nobody shall forget that the microphone is open. */
export function AwayCallChip() {
  const client = useClient();
  const call = useStore(client.voiceCalls.snapshots);
  const isUnderway = VoiceCallPhases.isCallUnderway(call?.phase);
  const [isAway, setAway] = useState(false);
  const [isBehindQuestion, setBehindQuestion] = useState(false);
  useEffect(() => {
    if (!isUnderway) return;
    const run = looking.start(async () => {
      setAway(!hasControlsInSight());
      setBehindQuestion(isQuestionOpen());
    });
    return () => {
      run.dispose();
      setAway(false);
    };
  }, [isUnderway]);
  useEffect(() => {
    if (!isAway) return;
    return () => {
      // The focus may have been on the chip, which has gone now.
      if (document.activeElement === document.body && hasControlsInSight()) focusOpenComposer(client);
    };
  }, [isAway, client]);
  const container = usePortalContainer();
  const layer = useLayer('popover', isAway);
  if (!call || !isAway || layer.zIndex === null) return null;
  return createPortal(
    <div className="tamb-voice-call-away" style={layer.style}>
      <VoiceCallChip {...{ call, isBehindQuestion }} />
    </div>,
    container ?? document.body,
  );
}
