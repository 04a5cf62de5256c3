/*
 * Draws a row for each folder and passes the whole folder object back on selection, in the
 * caller's own type. The ids serve as keys, so they must be unique within the list.
 */
import { Folder } from '../../legacy/primitives/index.ts';
import type { FolderView } from './product-view.ts';

type Props<Item extends FolderView> = { folders: readonly Item[]; selectFolder: (folder: Item) => void };

export function FolderList<Item extends FolderView>({ folders, selectFolder }: Props<Item>) {
  return (
    <div>
      {folders.map((folder) => (
        <Folder key={folder.id} name={folder.name} selectFolder={() => selectFolder(folder)} />
      ))}
    </div>
  );
}
