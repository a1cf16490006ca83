import { skillBodyOf } from '../../../foundation/model/bots/skillFrontMatter.ts';
import { KindIcon } from '../../bots/manage/files/fileRows.tsx';
import { fileNameOf } from '../../client/skills/fileSkills.ts';
import { canManageBot } from '../../client/team/teamBotRules.ts';
import { InfoPaneRow } from '../../platform/app-kit/info-pane/InfoPaneRow.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { byteSizeText } from '../../platform/messages/byteSizeText.ts';
import { useTexts } from '../../platform/messages/useTranslate.ts';
import { SetupBody, SetupHeader } from '../setup/dialogShell.tsx';
import { SetupSection } from '../setup/SetupSection.tsx';
import { UploadControl } from '../setup/UploadControl.tsx';
import { text } from './messages.ts';
import { type PaneProps, uploadTargetOf } from './pane.ts';

export function FilesPane(props: PaneProps) {
  const { agent, access, go } = props;
  const { say, locale } = useTexts();
  const canManage = canManageBot(agent);
  return (
    <>
      <SetupHeader title={say(text.files)} description={say(text.filesLead, { name: agent.name })} />
      <SetupBody>
        {canManage && (
          <UploadControl target={uploadTargetOf(props)} disabled={access.isPending || !access.known} />
        )}
        {access.skills.row({
          value(skills) {
            const files = skills.filter((skill) => fileNameOf(skill) !== '');
            return (
              <SetupSection
                title={files.length > 0 ? say(text.fileCount, { count: files.length }) : say(text.files)}
                emptyLabel={canManage ? '' : say(text.noFiles)}
                rows={files.map((file) => (
                  <InfoPaneRow
                    key={file.name}
                    lead={<KindIcon name={fileNameOf(file)} />}
                    title={fileNameOf(file)}
                    wrap="title-and-meta"
                    accessory={
                      <KitText level="label" color="tertiary" numeric>
                        {byteSizeText(new Blob([skillBodyOf(file.body)]).size, locale)}
                      </KitText>
                    }
                    paneKey={`skill:${file.name}`}
                    onOpen={() => go({ kind: 'skill', name: file.name })}
                  />
                ))}
              />
            );
          },
        })}
      </SetupBody>
    </>
  );
}
