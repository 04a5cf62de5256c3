/*
 * Shows the folder one is in, with a way back, and the folders one can open; both ways change the
 * path in the model and then search.
 */
import { memo } from 'react';
import { SelectedFolder } from '#ui-kit/legacy/primitives/index.ts';
import { FolderList } from '#ui-kit/widgets/assortment/index.ts';
import { type GoodsFolder, goPreviousFolder, ROOT, runSearch, selectFolder } from './model.ts';

type Props = { selected: GoodsFolder; isFirstPage: boolean; folders: readonly GoodsFolder[] };

export function openFolder(folder: GoodsFolder) {
  // The folder goes first: runSearch reads the query as it stands when called, and a changed
  // folder alone starts no search.
  selectFolder(folder);
  runSearch();
}

function leaveFolder() {
  goPreviousFolder();
  runSearch();
}

export const Folders = memo(function Folders({ selected, isFirstPage, folders }: Props) {
  return (
    <>
      {selected.path !== ROOT.path && <SelectedFolder name={selected.name} goPreviousFolder={leaveFolder} />}
      {isFirstPage && <FolderList folders={folders} selectFolder={openFolder} />}
    </>
  );
});
