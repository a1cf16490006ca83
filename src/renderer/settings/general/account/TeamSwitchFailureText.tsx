import { teamSwitchFailureWords } from '../../../client/team/teamSwitchFailure.ts';
import { useTranslate } from '../../../platform/messages/useTranslate.ts';

export function TeamSwitchFailureText({ failure }: { failure: unknown }) {
  const say = useTranslate();
  const { title, body } = teamSwitchFailureWords(failure);
  return (
    <>
      {say(title)}
      {body && <br />}
      {body && say(body)}
    </>
  );
}
