import type { AgentRow } from '../../client/roster/agentRow.ts';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { TextWithIsolatedToken } from '../../platform/text/TextWithIsolatedToken.tsx';
import { text } from './messages.ts';

/** Whose Bot it is, if it isn't the user's own. */
export function SharedByLine({ agent }: { agent: AgentRow }) {
  const say = useTranslate();
  const { viewerIsOwner, ownerDisplayName: name } = agent;
  if (viewerIsOwner !== false || !name) return null;
  return (
    <KitText as="p" level="label" color="tertiary">
      <TextWithIsolatedToken text={say(text.sharedBy, { name })} token={name} />
    </KitText>
  );
}
