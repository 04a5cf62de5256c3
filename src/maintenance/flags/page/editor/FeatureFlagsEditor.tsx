/*
 * Holds the state of the flags dialog: whether it is open, and a snapshot of the flags to draw.
 * The main process's flags fill the snapshot after mounting; later openings and switches copy the
 * page's own table.
 */
import { useEffect, useState } from 'react';
import { runInBackground } from '#shared/logger/logger.ts';
import { useDocumentKeyDown } from '#shared/page/hooks/use-document-key-down.ts';
import { Settings } from '#shared/page/settings/settings.ts';
import { FLAGS } from '../../table.ts';
import { featureFlagsBusClient, setFeatureFlag } from '../flags.ts';
import { FeatureFlagsEditorView } from './FeatureFlagsEditorView.tsx';

/** The developers' switches, opened by Ctrl+Shift+F in whatever layout. */
export function FeatureFlagsEditor({ openTask }: { openTask: (address: string) => void }) {
  const [open, setOpen] = useState(false);
  const [flags, setFlags] = useState(FLAGS);
  // FLAGS stays the same object when a flag changes, and React skips an update to the same
  // reference, hence the clone.
  const showCurrent = () => setFlags(structuredClone(FLAGS));

  useEffect(() => {
    runInBackground(featureFlagsBusClient.getAll().then(setFlags), 'Флаги главного процесса не получены');
  }, []);
  useDocumentKeyDown((event) => {
    if (event.code !== 'KeyF' || !event.ctrlKey || !event.shiftKey) return;
    event.preventDefault();
    showCurrent();
    setOpen(true);
  }, true);

  return (
    <FeatureFlagsEditorView
      open={open}
      flags={flags}
      onToggle={(key, checked) => {
        // The change goes first, or the snapshot would still show the old value.
        setFeatureFlag(key, checked);
        showCurrent();
      }}
      onTaskClick={(task) => openTask(`${Settings.get.settingsObject.taskTrackerUrl}/${task}`)}
      onClose={() => setOpen(false)}
    />
  );
}
