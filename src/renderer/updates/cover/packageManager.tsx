import { outsideAddresses } from '../../../foundation/model/addresses/outsideAddresses.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text as sharedText } from '../messages.ts';
import { text } from './messages.ts';
import { InstallCommandBox } from './InstallCommandBox.tsx';
import { installCommandOf, type PackageManagerLayout } from './installCommands.ts';

const INSTRUCTIONS = {
  command: text.runCommand,
  behind: text.repositoryBehind,
  missing: text.repositoryMissing,
};

/** How to update where the system's package manager does it. */
export function PackageManagerInstructions({ layout }: { layout: PackageManagerLayout }) {
  const say = useTranslate();
  return (
    <>
      <p className="tamb-update-cover__detail">{say(INSTRUCTIONS[layout.kind])}</p>
      {layout.kind === 'command' && <InstallCommandBox command={installCommandOf(layout.format)} />}
    </>
  );
}

/** What else can be done, below the instructions. */
export function PackageManagerAlternative({
  layout,
  onOpenDownload,
}: {
  layout: PackageManagerLayout;
  onOpenDownload(): void;
}) {
  const say = useTranslate();
  const extension = `.${layout.format}`;
  switch (layout.kind) {
    case 'command':
      return (
        layout.url && (
          <UpdateDownloadLink
            label={say(text.downloadFileInstead, { extension })}
            url={layout.url}
            onOpenDownload={onOpenDownload}
          />
        )
      );
    case 'behind':
      return (
        <>
          <p className="tamb-update-cover__detail">{say(text.tryCommand)}</p>
          <InstallCommandBox command={installCommandOf(layout.format)} />
        </>
      );
    case 'missing':
      return (
        <>
          <UpdateDownloadLink
            label={say(sharedText.downloadFile, { extension })}
            url={layout.url ?? outsideAddresses.website}
            onOpenDownload={onOpenDownload}
          />
          {layout.command && (
            <>
              <p className="tamb-update-cover__detail">{say(text.installFile)}</p>
              <InstallCommandBox command={layout.command} />
            </>
          )}
        </>
      );
  }
}

interface UpdateDownloadLinkProps {
  label: string;
  url: string;
  onOpenDownload(): void;
}

export const UpdateDownloadLink = ({ label, url, onOpenDownload }: UpdateDownloadLinkProps) => (
  <a
    className="tamb-update-cover__link"
    href={url}
    target="_blank"
    rel="noopener noreferrer"
    onClick={onOpenDownload}
  >
    {label}
  </a>
);
