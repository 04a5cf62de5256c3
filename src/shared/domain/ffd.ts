/** Versions of the fiscal data format. */
export const Version = {
  v1_00: '1.00',
  v1_05: '1.05',
  v1_10: '1.10',
  v1_20: '1.20',
} as const;
export type Version = (typeof Version)[keyof typeof Version];

export interface Info {
  /** What the register itself works in. */
  device: string;
  /** What its fiscal storage was made for. */
  memory: string;
  vatFlag: boolean;
  /** The version in effect. */
  version: Version;
}

export function createInfo(facts: Omit<Info, 'version'>): Info {
  return { ...facts, version: versionInEffect(facts) };
}

function versionInEffect({ device, memory, vatFlag }: Omit<Info, 'version'>): Version {
  switch (device) {
    case Version.v1_00:
      return vatFlag ? Version.v1_05 : Version.v1_00;
    case Version.v1_05:
      return Version.v1_05;
    case Version.v1_10:
      return memory === Version.v1_00 ? Version.v1_05 : Version.v1_10;
    default:
      return Version.v1_20;
  }
}
