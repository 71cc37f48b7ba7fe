// The bundle of a headless device takes this class wherever it says `Date`.

const SystemDate = globalThis.Date;
let lead = 0;

/** Sets the clock of the device so many milliseconds ahead of the true time. */
export function setClockLead(milliseconds: number): void {
  lead = milliseconds;
}

class DeviceDate extends SystemDate {
  constructor(...values: []) {
    super(...((values.length > 0 ? values : [DeviceDate.now()]) as []));
  }

  static override now(): number {
    return SystemDate.now() + lead;
  }
}

export { DeviceDate as Date };
