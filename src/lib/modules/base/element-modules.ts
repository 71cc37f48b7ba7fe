import { ActionListModule } from '#lib/actions/helpers/action-list/action-list.module';
import { FormBarcodeModule } from '#lib/elements/barcode-question/form-barcode.module';
import { ButtonModule } from '#lib/elements/button/button.module';
import { CollectionContainerModule } from '#lib/elements/collection-container/collection-container.module';
import { BasicCollectionrModule } from '#lib/elements/collection-question/basic-collection.module';
import { ConfigManagerMultiModule } from '#lib/elements/config-manager-multi/config-manager-multi.module';
import { ConfigManagerSingleModule } from '#lib/elements/config-manager-single/config-manager-single.module';
import { DatePickerModule } from '#lib/elements/date-picker-question/date-picker.module';
import { DialogChoiceModule } from '#lib/elements/dialog-choice/dialog-choice.module';
import { DropdownModule } from '#lib/elements/dropdown-question/dropdown.module';
import { BasicFormModule } from '#lib/elements/form/basic-form.module';
import { GridContainerModule } from '#lib/elements/grid-container/grid-container.module';
import { GroupContainerModule } from '#lib/elements/group-container/group-container.module';
import { LabelAndTextModule } from '#lib/elements/label-and-text-question/label-and-text.module';
import { LabelModule } from '#lib/elements/label/label.module';
import { ListBasicModule } from '#lib/elements/list-basic/list-basic.module';
import { FormMediaModule } from '#lib/elements/media-question/form-media.module';
import { OverlayContainerModule } from '#lib/elements/overlay-container/overlay-container.module';
import { PictureModule } from '#lib/elements/picture/picture.module';
import { PressActionModule } from '#lib/elements/press-action/press-action.module';
import { SynchroEmbeddedModule } from '#lib/elements/synchro-embedded/synchro-embedded.module';
import { TextboxModule } from '#lib/elements/textbox-question/textbox.module';
import { TimePickerModule } from '#lib/elements/time-picker-question/time-picker.module';
import { VideoModule } from '#lib/elements/video/video.module';

/** The modules of the element kinds. The designer offers the kinds in this order. */
export const BLOCKS_AND_QUESTIONS = [
  LabelModule,
  ButtonModule,
  ListBasicModule,
  ConfigManagerMultiModule,
  BasicFormModule,
  LabelAndTextModule,
  GridContainerModule,
  GroupContainerModule,
  PictureModule,
  ConfigManagerSingleModule,
  VideoModule,
  SynchroEmbeddedModule,
  TextboxModule,
  DropdownModule,
  DatePickerModule,
  TimePickerModule,
  FormMediaModule,
  FormBarcodeModule,
  BasicCollectionrModule,
  OverlayContainerModule,
  CollectionContainerModule,
];

/** The modules of the pieces that elements carry. */
export const CONFIG_HELPERS = [PressActionModule, DialogChoiceModule, ActionListModule];
