import { skillTitleOf } from '../../../foundation/model/bots/skillNames.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { Icon } from '../../platform/ui-kit/icon/Icon.tsx';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { fileNameOf } from '../../client/skills/fileSkills.ts';
import { text } from './messages.ts';
import { type PaneProps, useBack } from './pane.ts';

export function AddedPane(props: PaneProps) {
  const { agent, access, go } = props;
  const { say, locale } = useTexts();
  const title = say(text.onBot, { botName: agent.name });
  return (
    <>
      <SetupHeader title={title} back={useBack(props)} />
      <SetupBody>
        {access.skills.row({
          value: (skills) => (
            <SetupSection
              label={title}
              rows={skills
                .filter((skill) => fileNameOf(skill) === '')
                .map(({ name, description }) => (
                  <InfoPaneRow
                    key={name}
                    lead={<Icon name="book" />}
                    title={skillTitleOf(name, locale)}
                    meta={description}
                    end="chevron"
                    paneKey={`skill:${name}`}
                    onOpen={() => go({ kind: 'skill', name })}
                  />
                ))}
            />
          ),
        })}
      </SetupBody>
    </>
  );
}
