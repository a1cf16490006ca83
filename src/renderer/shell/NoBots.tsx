import { useClient } from '../client/useClient.tsx';
import '../platform/app-kit/buttons/largeActions.css';
import { BotMascot } from '../platform/mascot/BotMascot.tsx';
import { themeInk } from '../platform/mascot/design/colors.ts';
import { useTranslate } from '../platform/messages/useTranslate.ts';
import { Button } from '../platform/ui-kit/buttons/Button.tsx';
import { Text } from '../platform/ui-kit/text/Text.tsx';
import './layout/stageMessage.css';
import { text } from './messages.ts';
import { text as sidebarText } from './sidebar/messages.ts';

/** The first step for a user who has no Bot yet. */
export function NoBots() {
  const say = useTranslate();
  const { launcher } = useClient();
  return (
    <main className="tamb-stage-message">
      <BotMascot
        body="flower"
        appearance={{ ink: themeInk('purple'), cutout: false }}
        size={112}
        state="happy"
        isFollowingPointer
      />
      <div>
        <Text as="h1" size="display" weight="semibold">
          {say(text.noBots)}
        </Text>
        <Text as="p" size="xl" color="secondary">
          {say(text.noBotsDetail)}
        </Text>
      </div>
      <div className="tamb-stage-message__actions tamb-large-actions">
        <Button
          variant="primary"
          size="lg"
          leadingIcon="plus"
          autoFocus
          onClick={() => launcher.requestCreateBot('teammate')}
        >
          {say(sidebarText.newBot)}
        </Button>
      </div>
    </main>
  );
}
