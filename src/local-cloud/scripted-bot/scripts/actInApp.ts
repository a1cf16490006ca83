import type { Script } from '../turn.ts';

const NAVIGATIONS = ['sidebar', 'thread', 'marketplace', 'voice-call'];

/** Asks the app for whatever it is told to, so that the app's own limits can be tried. */
export const act: Script = ({ rest, transcript }) => {
  const [target = '', value] = (rest || 'theme light').split(/\s+/);
  const request = target.includes('://')
    ? { open: { url: target } }
    : { act: { id: NAVIGATIONS.includes(target) ? target : `settings:${target}`, value } };
  transcript.append({
    kind: 'send-message',
    message: { type: 'text', content: 'I’ve asked the app to do that.', ...request },
  });
};
