import type { RegisterMaker } from '#shared/domain/country.ts';
import { nativeRegisterTxt } from './texts.ts';

export interface NativeMaker {
  vendor: Exclude<RegisterMaker, 'viki'>;
  name(): string;
  /** The library's own name: enough where its installation has made it known to the system. */
  library: string;
  /** Codes that the ESP service checks need another library. */
  hasEspLibrary?: true;
}

/** The makers whose registers are driven by a library that the shop installs. */
export const NATIVE_MAKERS: readonly NativeMaker[] = [
  { vendor: 'atol10', name: () => 'АТОЛ', library: 'libfptr10', hasEspLibrary: true },
  { vendor: 'atol', name: () => nativeRegisterTxt('atol-older'), library: 'libfptr' },
  { vendor: 'pirit', name: () => 'Пирит', library: 'PiritLib' },
];
