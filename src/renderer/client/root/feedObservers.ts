import type { Stop } from '../../../foundation/ports/listeners.ts';
import type { ClientModule } from '../clientModule.ts';
import type { RosterStore } from '../roster/rosterStore.ts';
import type { TranscriptStore } from '../transcript/transcriptStore.ts';
import { portsNamed } from './callPorts.ts';

export interface Feeds {
  transcript: Pick<TranscriptStore, 'observeEntriesFeed'>;
  roster: Pick<RosterStore, 'observeEntries'>;
}

/** Tells the modules, in their order, what happens in the conversations and in the roster. */
export function wireTranscriptFeedObservers(
  { transcript, roster }: Feeds,
  modules: readonly ClientModule<object>[],
): Stop {
  const stops = [
    ...portsNamed(modules, 'entriesFeed').map((observer) => transcript.observeEntriesFeed(observer)),
    ...portsNamed(modules, 'rosterEntries').map((observer) => roster.observeEntries(observer)),
  ];
  return () => {
    for (const stop of stops) stop();
  };
}
