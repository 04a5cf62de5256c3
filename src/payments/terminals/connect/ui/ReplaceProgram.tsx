import { useEffect, useState } from 'react';
import { logger } from '#shared/logger/logger.ts';
import { Button } from '#ui-kit/index.ts';
import { sbrfFiles } from '../../sberbank/page/files.ts';
import { pinpadTxt } from '../texts.ts';

/** Puts the terminal's program that came with the register in the place of the installed one, and back: where there is one. */
export function ReplaceProgram() {
  const [isOffered, setOffered] = useState(false);
  useEffect(() => {
    sbrfFiles.isReplaceable().then(setOffered, (failure) => logger.error('Программа терминала не найдена', failure));
  }, []);
  if (!isOffered) return null;
  return (
    <Button view="secondary" tabIndex={0} onClick={() => void sbrfFiles.toggleOrRestart()}>
      {pinpadTxt('pinpad.files-button')}
    </Button>
  );
}
