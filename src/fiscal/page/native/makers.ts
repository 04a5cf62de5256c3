import type { RegisterMaker } from '#shared/domain/country.ts';
import { registry } from '#shared/run/registry.ts';
import { nativeRegisterTxt } from './texts.ts';

export interface NativeMaker {
  vendor: Exclude<RegisterMaker, 'viki'>;
  name(): string;
  /** The library's own name: enough where its installation has made it known to the system. */
  library: string;
  /** Codes that the ESP service checks need another library. */
  hasEspLibrary?: true;
}

/** On Windows ATOL's installation tells nobody where it has put the library. */
const ATOL_10 = registry.isWin32 ? String.raw`C:\Program Files\ATOL\Drivers10\KKT\bin\fptr10` : 'libfptr10';

/** The makers whose registers are driven by a library that the shop installs. */
export const NATIVE_MAKERS: readonly NativeMaker[] = [
  { vendor: 'atol10', name: () => 'АТОЛ', library: ATOL_10, hasEspLibrary: true },
  { vendor: 'atol', name: () => nativeRegisterTxt('atol-older'), library: 'libfptr' },
  { vendor: 'pirit', name: () => 'Пирит', library: 'PiritLib' },
];
