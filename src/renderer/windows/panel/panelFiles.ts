import type { PanelBot, PanelCapture, StagedFile } from '../../../contracts/bridges/desktopPanel.ts';
import type { PanelBridge } from '../../../contracts/bridges/smallWindows.ts';
import { fileKindOf } from '../../../foundation/model/files/fileKinds.ts';
import { insertionIndexOf, stageIntoTurn } from '../../platform/attachments/stageIntoTurn.ts';
import { captureError } from '../../platform/errorReports.ts';
import { resolveFileIcon } from '../../platform/file-icons/resolveFileIcon.ts';
import { texts, translate } from '../../platform/messages/activeCatalog.ts';
import { byteSizeText } from '../../platform/messages/byteSizeText.ts';
import { updateIconHost } from '../../platform/ui-kit/icon/iconSource.ts';
import { text } from './messages.ts';
import type { PanelHost } from './openPanel.ts';

export interface PanelFiles {
  staged(): readonly StagedFile[];
  isStaging(): boolean;
  /** Resolves when no file is on its way to the host any more, and says whether all of them have come. */
  whenStaged(): Promise<boolean>;
  /** Brings dropped or pasted files to the host. */
  add(files: readonly File[]): Promise<void>;
  /** Shows a file that the host has for the Bot: a captured one, or one from before this page. */
  addHosted(file: PanelCapture): void;
  /** Each Bot has files of its own, as it has words. */
  turnTo(bot: OpenBot): void;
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

interface Tile {
  path: string;
  file: StagedFile;
  agentId: string;
  element: HTMLElement;
  previewUrl: string | null;
}

type OpenBot = Pick<PanelBot, 'agentId' | 'isServerHosted'>;

/** The tiles of the files that go out with the next prompt. */
export function createPanelFiles(parts: PanelFilesParts): PanelFiles {
  const { list, host, pathOf, onChanged, onNotice } = parts;
  let tiles: readonly Tile[] = [];
  let running = 0;
  let haveCome = Promise.resolve(true);
  let bot: OpenBot = { agentId: '', isServerHosted: true };
  /** Files on their way to the host, by the Bot that they are for. */
  const arriving = new Map<string, Set<File>>();

  const stagedFor = (agentId: string) =>
    tiles.filter((tile) => tile.agentId === agentId).map(({ file }) => file);
  const setTiles = (next: readonly Tile[]) => {
    tiles = next;
    const shown = tiles.filter(({ agentId }) => agentId === bot.agentId);
    list.replaceChildren(...shown.map(({ element }) => element));
    list.hidden = shown.length === 0;
    onChanged();
  };
  const drop = (path: string) => {
    const url = tiles.find((tile) => tile.path === path)?.previewUrl;
    if (url) URL.revokeObjectURL(url);
    setTiles(tiles.filter((tile) => tile.path !== path));
  };
  const remove = (path: string) => {
    drop(path);
    host.discardFile({ path }).catch((error: unknown) => captureError(error, { area: 'desktop-panel' }));
  };
  const show = (file: StagedFile, previewUrl: string | null, { agentId }: OpenBot, place = tiles.length) => {
    const { path } = file;
    const element = drawTile(file, previewUrl, () => remove(path));
    setTiles(tiles.toSpliced(place, 0, { path, file, agentId, element, previewUrl }));
  };

  return {
    staged: () => stagedFor(bot.agentId),
    isStaging: () => running > 0,
    turnTo(next) {
      bot = next;
      setTiles(tiles);
    },
    whenStaged: async () => running === 0 || haveCome,
    async add(files) {
      if (files.length === 0) return;
      const to = bot;
      const before = running > 0 ? haveCome : true;
      const { promise, resolve: end } = Promise.withResolvers<boolean>();
      haveCome = Promise.all([before, promise]).then((all) => all.every(Boolean));
      running += 1;
      onChanged();
      let isWhole = false;
      const sources = new Map<string, File>();
      const onTheirWay = arriving.get(to.agentId) ?? new Set();
      arriving.set(to.agentId, onTheirWay);
      try {
        const notice = await stageIntoTurn({
          files,
          staged: stagedFor(to.agentId),
          arriving: onTheirWay,
          storeUploads: to.isServerHosted,
          async stage(filename, file) {
            const { agentId } = to;
            const sourcePath = await pathOf(file);
            const result =
              sourcePath === null
                ? await host.stageBytes({
                    agentId,
                    filename,
                    bytes: new Uint8Array(await file.arrayBuffer()),
                  })
                : await host.stagePath({ agentId, filename, sourcePath });
            if (result.ok) sources.set(result.path, file);
            return result;
          },
          onLanded(landing) {
            const { path } = landing;
            const { name, size } = sources.get(path)!;
            const hasPreview = ['image', 'video'].includes(fileKindOf(name));
            const previewUrl = hasPreview ? URL.createObjectURL(sources.get(path)!) : null;
            show({ path, name, size }, previewUrl, to, insertionIndexOf(tiles, landing));
          },
        });
        onNotice(notice);
        isWhole = notice === null;
      } finally {
        running -= 1;
        onChanged();
        end(isWhole);
      }
    },
    addHosted: ({ previewUrl, ...file }) => show(file, previewUrl, bot),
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
      byteSizeText(size, texts.get().locale),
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
