/** What a test makes go wrong: of most faults, how many of the next requests they befall. */
export function createFaults<Name extends string>(faults: Record<Name, number>) {
  return {
    faults,
    /** Whether it befalls this request, too. */
    take: (fault: NoInfer<Name>) => faults[fault] > 0 && faults[fault]-- > 0,
    control: (change: Partial<Record<Name, number>>) => void Object.assign(faults, change),
  };
}
