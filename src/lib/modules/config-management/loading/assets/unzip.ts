// Most of the library packs, which nobody here does.
export { unzip } from 'fflate';
