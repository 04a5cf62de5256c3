/** Product group numbers of the marking system. */
const TOBACCO = 3;
const OTP = 12;
const NCP = 16;

const isOneOf = (wanted: readonly number[]) => (groupIds: readonly number[] | null) =>
  groupIds?.some((group) => wanted.includes(group)) ?? false;

export const isTobacco = isOneOf([TOBACCO, OTP, NCP]);
/** Groups whose printed retail price is also the least that they may be sold at. */
export const hasMinimumPrice = isOneOf([OTP, NCP]);
/** Groups that are sold by the pack and by the unit. */
export const hasUnits = isOneOf([OTP]);
