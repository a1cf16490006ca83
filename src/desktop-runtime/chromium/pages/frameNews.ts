import { ignoreDevToolsError, type Session } from '../browser/devtools.ts';

/**
 * A request may overtake the news of its frame, but not an answer that the frame's parent gives after that news.
 * Resolves as soon as the frame is known, so that one busy guest doesn't hold up everybody, or when all have answered.
 */
export async function awaitFrameNews(sessions: readonly Session[], isKnown: () => boolean): Promise<void> {
  const found = Promise.withResolvers<void>();
  const ask = async (session: Session) => {
    await session.send('Page.getFrameTree').catch(ignoreDevToolsError);
    if (isKnown()) found.resolve();
  };
  await Promise.race([found.promise, Promise.all(sessions.map(ask))]);
}
