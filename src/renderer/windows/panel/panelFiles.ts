import type { PanelCapture, StagedFile } from '../../../contracts/bridges/desktopPanel.ts';
import type { PanelBridge } from '../../../contracts/bridges/smallWindows.ts';
import { attachmentLimitsFor } from '../../../foundation/model/files/attachmentLimits.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { stageUploads } from '../../platform/attachments/stageUploads.ts';
import { captureError } from '../../platform/errorReports.ts';
import { resolveFileIcon } from '../../platform/file-icons/resolveFileIcon.ts';
import { texts, translate } from '../../platform/messages/activeCatalog.ts';
import { formatByteSize } from '../../platform/text/formatByteSize.ts';
import { updateIconHost } from '../../platform/ui-kit/icon/iconSource.ts';
import { text } from './messages.ts';
import type { PanelHost } from './openPanel.ts';

export interface PanelFiles {
  staged(): readonly StagedFile[];
  isStaging(): boolean;
  /** Brings dropped or pasted files to the host. */
  add(files: readonly File[]): Promise<void>;
  addCaptured(file: PanelCapture): void;
  /** They have been sent. */
  forget(files: readonly StagedFile[]): void;
}

export interface PanelFilesParts {
  list: HTMLUListElement;
  host: Pick<PanelHost, 'stagePath' | 'stageBytes' | 'discardFile'>;
  pathOf: PanelBridge['pathOf'];
  onChanged(): void;
  onNotice(notice: string | null): void;
}

/** The tiles of the files that go out with the next prompt. */
export function createPanelFiles(parts: PanelFilesParts): PanelFiles {
  const { list, host, pathOf, onChanged, onNotice } = parts;
  const tiles = new Map<string, { file: StagedFile; tile: HTMLElement; previewUrl: string | null }>();
  let running = 0;

  const drop = (path: string) => {
    const known = tiles.get(path);
    if (!known) return;
    tiles.delete(path);
    known.tile.remove();
    if (known.previewUrl) URL.revokeObjectURL(known.previewUrl);
    list.hidden = tiles.size === 0;
    onChanged();
  };
  const remove = (path: string) => {
    drop(path);
    host.discardFile({ path }).catch((error: unknown) => captureError(error, { area: 'desktop-panel' }));
  };
  const show = (file: StagedFile, previewUrl: string | null) => {
    const tile = drawTile(file, previewUrl, () => remove(file.path));
    tiles.set(file.path, { file, tile, previewUrl });
    list.append(tile);
    list.hidden = false;
    onChanged();
  };

  return {
    staged: () => Array.from(tiles.values(), ({ file }) => file),
    isStaging: () => running > 0,
    async add(files) {
      if (files.length === 0) return;
      running += 1;
      onChanged();
      const sources = new Map<string, File>();
      try {
        const { notice } = await stageUploads({
          files,
          limits: attachmentLimitsFor(true),
          memory: { rememberName: () => {}, rememberSize: () => {} },
          async stage(filename, file) {
            const sourcePath = await pathOf(file);
            const result =
              sourcePath === null
                ? await host.stageBytes({ filename, bytes: new Uint8Array(await file.arrayBuffer()) })
                : await host.stagePath({ filename, sourcePath });
            if (result.ok) sources.set(result.path, file);
            return result;
          },
          onLanded({ path }) {
            const file = sources.get(path)!;
            const hasPreview = ['image', 'video'].includes(fileKindOf(file.name));
            show({ path, name: file.name, size: file.size }, hasPreview ? URL.createObjectURL(file) : null);
          },
        });
        onNotice(notice);
      } finally {
        running -= 1;
        onChanged();
      }
    },
    addCaptured: ({ previewUrl, ...file }) => show(file, previewUrl),
    forget(files) {
      for (const { path } of files) drop(path);
    },
  };
}

function drawTile({ name, size }: StagedFile, previewUrl: string | null, onRemove: () => void): HTMLElement {
  const tile = document.createElement('li');
  tile.title = name;
  if (previewUrl && fileKindOf(name) === 'video') {
    const film = Object.assign(document.createElement('video'), {
      src: previewUrl,
      muted: true,
      playsInline: true,
    });
    film.preload = 'metadata';
    tile.append(film);
  } else if (previewUrl) {
    tile.append(
      Object.assign(document.createElement('img'), { src: previewUrl, alt: name, draggable: false }),
    );
  } else {
    tile.classList.add('is-wide');
    const icon = document.createElement('i');
    const drawn = resolveFileIcon(name, 'mivren');
    updateIconHost(icon, drawn.variant === 'mivren' ? drawn.iconName : 'file', { size: 16 });
    const dot = name.lastIndexOf('.') > 0 ? name.lastIndexOf('.') : name.length;
    const [base, ending, length] = [
      name.slice(0, dot),
      name.slice(dot),
      formatByteSize(size, texts.get().locale),
    ].map((words) => Object.assign(document.createElement('span'), { textContent: words }));
    const line = Object.assign(document.createElement('bdi'), { dir: 'ltr' });
    line.append(base!, ending!);
    const facts = document.createElement('div');
    facts.append(line, length!);
    tile.append(icon, facts);
  }
  const button = document.createElement('button');
  button.type = 'button';
  button.ariaLabel = translate(text.removeFile, { name });
  updateIconHost(button, 'x', { size: 12 });
  button.addEventListener('click', onRemove);
  tile.append(button);
  return tile;
}
