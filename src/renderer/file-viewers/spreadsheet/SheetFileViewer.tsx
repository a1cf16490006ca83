import { useEffect, useLayoutEffect, useMemo, useState } from 'react';
import { createRecentlyUsed } from '../../../foundation/recentlyUsed.ts';
import { FileViewerLoading, FileViewerState } from '../../media/files/FileViewerState.tsx';
import { KitText } from '../../platform/app-kit/text/KitText.tsx';
import { homeLocaleOf } from '../../platform/messages/homeLocale.ts';
import { useTexts, useTranslate } from '../../platform/messages/useTranslate.ts';
import { useStore } from '../../platform/stores/useStoreSelector.ts';
import { FileBytes, PreviewUnavailable } from '../FileBytes.tsx';
import { FileFrame } from '../FileFrame.tsx';
import { keepFocusInContent } from '../keepFocusInContent.ts';
import { text } from '../messages.ts';
import { text as sheetText } from './messages.ts';
import { type ShownFile, nameWithExtensionOf } from '../shownFile.ts';
import { loadSheets, type SheetLoad } from './loadSheets.ts';
import './sheet.css';
import { createSheetFind, type SheetFind } from './sheetFind.ts';
import { SpreadsheetGrid } from './SpreadsheetGrid.tsx';

/** A workbook opens again in the sheet where the user left it. */
const lastSheetOf = createRecentlyUsed<{ index: number }>(50);

export function SheetFileViewer({ file }: { file: ShownFile }) {
  const [find] = useState(createSheetFind);
  const last = lastSheetOf(JSON.stringify([file.agentId, file.path]), () => ({ index: 0 }));
  const [chosenIndex, setChosenIndex] = useState(last.index);
  const chooseSheet = (index: number) => {
    last.index = index;
    setChosenIndex(index);
  };
  const tooLarge = <PreviewUnavailable file={file} title={text.tooLarge} detail={text.tooLargeDetail} />;
  return (
    <FileFrame file={file} sheetIndex={chosenIndex} find={find}>
      <FileBytes file={file} loading={sheetText.loadingSheet} tooLarge={tooLarge}>
        {(bytes) => <SheetContent {...{ file, bytes, find, chosenIndex, chooseSheet }} />}
      </FileBytes>
    </FileFrame>
  );
}

interface SheetsProps {
  find: SheetFind;
  chosenIndex: number;
  chooseSheet(index: number): void;
}

function SheetContent({ file, bytes, ...props }: SheetsProps & { file: ShownFile; bytes: Uint8Array }) {
  const { say, locale } = useTexts();
  const name = nameWithExtensionOf(file);
  const job = useMemo(() => loadSheets({ bytes, name, locale: homeLocaleOf(locale) }), [bytes, name, locale]);
  useEffect(() => job.arm(), [job]);
  const load = useStore(job.state);
  switch (load.kind) {
    case 'loading':
      return <FileViewerLoading label={say(sheetText.loadingSheet)} />;
    case 'too-large':
      return <PreviewUnavailable file={file} title={text.tooLarge} detail={text.tooLargeDetail} />;
    case 'failed':
      return (
        <PreviewUnavailable file={file} title={sheetText.sheetFailed} detail={text.notAvailableDetail} />
      );
    case 'ready':
      return <Sheets load={load} {...props} />;
  }
}

type ReadyLoad = Extract<SheetLoad, { kind: 'ready' }>;

function Sheets({ load, find, chosenIndex, chooseSheet }: SheetsProps & { load: ReadyLoad }) {
  const say = useTranslate();
  const { sheets, isWhole } = load;
  const sheet = sheets[chosenIndex] ?? sheets[0];
  // A Bot may have removed the chosen sheet since. The user's place in it means nothing in another sheet.
  useLayoutEffect(() => {
    if (sheet && sheet !== sheets[chosenIndex]) chooseSheet(0);
  });
  if (!sheet) return <FileViewerState icon="file-text" title={say(sheetText.sheetEmpty)} />;

  // The first row heads the columns.
  const rows = Math.max(0, sheet.totalRows - 1);
  const shown = Math.max(0, sheet.rows.length - 1);
  return (
    <div className="tamb-sheet-frame">
      {sheet.rows.length > 0 ? (
        <SpreadsheetGrid key={chosenIndex} sheet={sheet} isWhole={isWhole} find={find} />
      ) : (
        <FileViewerState icon="file-text" title={say(sheetText.sheetEmpty)} />
      )}
      <footer>
        <div
          className="tamb-sheet-tabs"
          role="tablist"
          aria-label={say(sheetText.sheets)}
          {...keepFocusInContent}
        >
          {sheets.length > 1 &&
            sheets.map((each, index) => (
              <button
                key={index}
                type="button"
                role="tab"
                aria-selected={each === sheet}
                onClick={() => chooseSheet(index)}
              >
                <bdi>{each.name}</bdi>
              </button>
            ))}
        </div>
        {sheet.rows.length > 0 && (
          <KitText level="label" color="tertiary" numeric role="status">
            {isWhole && shown < rows
              ? say(sheetText.rowsShown, { rows, shown })
              : say(sheetText.rows, { rows })}
          </KitText>
        )}
      </footer>
    </div>
  );
}
