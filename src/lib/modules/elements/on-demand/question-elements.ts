// The questions beyond plain texts travel in one file.
export { CollectionComponent } from '#lib/elements/collection-question/collection.component';
export { DropDownComponent } from '#lib/elements/dropdown-question/drop-down.component';
export { DatePickerComponent } from '#variant/elements/date-picker-question/date-picker.component';
export { TimePickerComponent } from '#variant/elements/time-picker-question/time-picker.component';
