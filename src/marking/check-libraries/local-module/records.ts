/*
 * Describes the local module's JSON answers as readers, for both protocols' statuses, the code
 * check and the error code. The status types are derived from the readers, so the two can't drift
 * apart.
 */
import { flag, list, nullable, optional, type ReadBy, record, text, whole } from '#shared/utils/json.ts';

export const readErrorCode = record({ errorCode: whole });

const figures = { localDocCount: nullable(whole), serverDocCount: nullable(whole), timeLag: nullable(whole) };

/** The module's names of its three lists stand only here. */
const replication = (docInfo: typeof figures) => {
  // One reader serves all three lists; a single list may be null, and so may the whole block.
  const readDocInfo = nullable(record(docInfo));
  return nullable(record({ blockedSeries: readDocInfo, blockedGtin: readDocInfo, blockedCis: readDocInfo }));
};

export const readStatusV1 = record({
  version: text,
  status: text,
  requiresDownload: flag,
  replicationStatus: replication(figures),
  operationMode: text,
  name: text,
  lastSync: whole,
  lastUpdate: whole,
  dbVersion: text,
  serviceUrl: text,
  inn: text,
  inst: text,
  info: nullable(record({ new_version: whole, message: text })),
});

/**
 * The shape of `dbState` matches V1's `replicationStatus`, which lets one mapping serve both
 * protocols.
 */
export const readStatusV2 = record({
  version: text,
  status: text,
  lastSync: whole,
  inst: text,
  // This protocol knows nothing of the server's count.
  dbState: replication({ ...figures, serverDocCount: () => null }),
});

export type StatusV1 = ReadBy<typeof readStatusV1>;
export type StatusV2 = ReadBy<typeof readStatusV2>;

/**
 * A module that doesn't mention `sold` is read as saying false.
 */
const readCode = record({
  cis: text,
  isBlocked: flag,
  gtin: text,
  sold: optional(flag, false),
  mrp: nullable(whole),
});

/**
 * `codes` may be null, and `code` too; a null `code` isn't 0, so that result counts as not
 * checked.
 */
export const readValidation = record({
  results: list(
    record({
      version: text,
      inst: text,
      reqId: text,
      description: text,
      code: nullable(whole),
      reqTimestamp: whole,
      codes: nullable(list(readCode)),
    }),
  ),
});
