import { useClient } from '../client/useClient.tsx';
import { useStore, useStoreSelector } from '../platform/stores/useStoreSelector.ts';
import { type WindowPart, windowPart } from '../platform/windowPart.ts';

export const windowParts: readonly WindowPart[] = [
  // A Bot may offer a call at any time.
  windowPart({
    useShown: () => ({}),
    load: async () => (await import('./call/CallStarter.tsx')).CallStarter,
  }),
  windowPart({
    useShown: () => useStoreSelector(useClient().voiceCalls.snapshots, (call) => call !== null) && {},
    load: async () => (await import('./call/AwayCallChip.tsx')).AwayCallChip,
  }),
  windowPart({
    useShown() {
      const ended = useStore(useClient().voiceCalls.feedback.ended);
      return ended !== null && ended.hasBrokenOff && { key: ended.callId, agentName: ended.agentName };
    },
    load: async () => (await import('./call/BrokenCallToast.tsx')).BrokenCallToast,
  }),
];
