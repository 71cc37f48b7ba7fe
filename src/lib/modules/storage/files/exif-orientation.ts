/**
 * Reads the orientation from the raw bytes of a JPEG. It walks the segments from the start of the
 * file until one holds EXIF data, then searches the first directory there for the orientation
 * entry. Reading past the end throws a RangeError, which counts as no orientation.
 */
const NORMAL = 1;
const START_OF_IMAGE = 0xffd8;
const EXIF_SEGMENT = 0xffe1;
const FIRST_SEGMENT_MARKER = 0xffc0;
const EXIF_TEXT = 0x45786966;
const LITTLE_ENDIAN = 0x4949;
const ORIENTATION_TAG = 0x0112;
const ENTRY_BYTES = 12;

/** The orientation code in the EXIF data of a JPEG file; 1, the normal one, when there is none. */
export function readExifOrientation(file: ArrayBuffer): number {
  const data = new DataView(file);
  try {
    return findOrientation(data) ?? NORMAL;
  } catch (error) {
    if (error instanceof RangeError) {
      return NORMAL; // The data ends early.
    }
    throw error;
  }
}

function findOrientation(data: DataView): number | undefined {
  if (data.getUint16(0) !== START_OF_IMAGE) {
    return undefined;
  }
  let position = 2;
  for (let marker = data.getUint16(position); marker >= FIRST_SEGMENT_MARKER;) {
    if (marker === EXIF_SEGMENT && data.getUint32(position + 4) === EXIF_TEXT) {
      return readTag(data, position + 10);
    }
    // The stored length counts its own two bytes but not the marker: a segment at 2 with length 4
    // is followed by one at 8.
    position += 2 + data.getUint16(position + 2);
    marker = data.getUint16(position);
  }
  return undefined;
}

function readTag(data: DataView, start: number): number | undefined {
  const isLittleEndian = data.getUint16(start) === LITTLE_ENDIAN;
  // Offsets count from the byte order mark, not from the start of the file: with the mark at 18
  // and offset 8, the directory is at 26.
  const directory = start + data.getUint32(start + 4, isLittleEndian);
  const count = data.getUint16(directory, isLittleEndian);
  for (let index = 0; index < count; index++) {
    const entry = directory + 2 + index * ENTRY_BYTES;
    if (data.getUint16(entry, isLittleEndian) === ORIENTATION_TAG) {
      return data.getUint16(entry + 8, isLittleEndian);
    }
  }
  return undefined;
}
