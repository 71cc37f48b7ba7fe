import {
  closeDrawerForm,
  closeModalForm,
  deleteCryptedDataForm,
  exitAppForm,
} from '#lib/actions/framework/config/plain-forms';
import { manageDataForm } from '#lib/actions/helpers/manage-data/config/manage-data-form';
import { storageFieldForm } from '#lib/actions/helpers/storage-field/config/storage-field-form';
import { syncTableForm } from '#lib/actions/helpers/sync-table/config/sync-table-form';
import { dialogActionForm } from '#lib/actions/dialog-action/config/dialog-action-form';
import { deleteForm } from '#lib/actions/delete/config/delete-form';
import { scanBarcodeForm } from '#lib/actions/scan-barcode/config/scan-barcode-form';
import { displayToastForm } from '#lib/actions/display-toast/config/display-toast-form';
import { takeVideoForm } from '#lib/actions/take-video/config/take-video-form';
import { manageDatabaseForm } from '#lib/actions/manage-database/config/manage-database-form';
import { rotationForm } from '#lib/actions/rotation/config/rotation-form';
import { executeExpressionForm } from '#lib/actions/execute-expression/config/execute-expression-form';
import { generateDynamicDataForm } from '#lib/actions/generate-dynamic-data/config/generate-dynamic-data-form';
import { openModalForm } from '#lib/actions/open-modal/config/open-modal-form';
import { cognitoResetPasswordForm } from '#lib/actions/cognito-reset-password/config/cognito-reset-password-form';
import { addStoreDataForm } from '#lib/actions/add-store-data/config/add-store-data-form';
import { checkConditionForm } from '#lib/actions/check-condition/config/check-condition-form';
import { evaluateLogMetadataForm } from '#lib/actions/evaluate-log-metadata/config/evaluate-log-metadata-form';
import { updateForm } from '#lib/actions/update/config/update-form';
import { cognitoForgottenPasswordForm } from '#lib/actions/cognito-forgotten-password/config/cognito-forgotten-password-form';
import { shareContentForm } from '#lib/actions/share-content/config/share-content-form';
import { takePictureForm } from '#lib/actions/take-picture/config/take-picture-form';
import { submitFormForm } from '#lib/actions/submit-form/config/submit-form-form';
import { openDrawerForm } from '#lib/actions/open-drawer/config/open-drawer-form';
import { changeLanguageForm } from '#lib/actions/change-language/config/change-language-form';
import { synchronizationForm } from '#lib/actions/synchronization/config/synchronization-form';
import { collectionContainerForm } from '#lib/elements/collection-container/config/collection-container-form';
import { gridContainerForm } from '#lib/elements/grid-container/config/grid-container-form';
import { groupContainerForm } from '#lib/elements/group-container/config/group-container-form';
import { overlayContainerForm } from '#lib/elements/overlay-container/config/overlay-container-form';
import { formForm } from '#lib/elements/form/config/form-form';
import { configManagerMultiForm } from '#lib/elements/config-manager-multi/config/config-manager-multi-form';
import { knownProjectForm } from '#lib/elements/known-project/config/known-project-form';
import { configManagerSingleForm } from '#lib/elements/config-manager-single/config/config-manager-single-form';
import { synchroEmbeddedForm } from '#lib/elements/synchro-embedded/config/synchro-embedded-form';
import { pressActionForm } from '#lib/elements/press-action/config/press-action-form';
import { dialogChoiceForm } from '#lib/elements/dialog-choice/config/dialog-choice-form';
import { listForm } from '#lib/elements/list-basic/config/list-form';
import { pictureForm } from '#lib/elements/picture/config/picture-form';
import { videoForm } from '#lib/elements/video/config/video-form';
import { tableForm } from '#lib/elements/table/config/table-form';
import { barcodeForm } from '#lib/elements/barcode-question/config/barcode-form';
import { mediaForm } from '#lib/elements/media-question/config/media-form';
import { collectionForm } from '#lib/elements/collection-question/config/collection-form';
import { datePickerForm } from '#lib/elements/date-picker-question/config/date-picker-form';
import { timePickerForm } from '#lib/elements/time-picker-question/config/time-picker-form';
import {
  databaseOptionsForm,
  dropdownForm,
  staticOptionForm,
} from '#lib/elements/dropdown-question/config/dropdown-form';
import { actionListForm } from '#lib/actions/helpers/action-list/config/action-list-form';
import { executionConditionForm } from '#lib/actions/helpers/execution-condition/config/execution-condition-form';
import { filterForm } from '#lib/actions/helpers/filter/config/filter-form';
import { sortForm } from '#lib/actions/helpers/sort/config/sort-form';
import { linkForm } from '#lib/actions/link/config/link-form';
import { buttonForm } from '#lib/elements/button/config/button-form';
import { labelForm } from '#lib/elements/label/config/label-form';
import { subTextForm } from '#lib/elements/sub-text/config/sub-text-form';
import { submitButtonForm } from '#lib/elements/submit-button/config/submit-button-form';
import { labelAndTextForm, textboxForm } from '#lib/elements/textbox-question/config/textbox-form';
import type { FormDefinition } from './form-definition';

/** The forms by registry name. A kind without one shows what all elements or actions have. */
export const KIND_FORMS: Partial<Record<string, FormDefinition>> = {
  // What elements and actions hold
  DDDatabaseConfig: databaseOptionsForm,
  DDStaticOption: staticOptionForm,
  DialogChoice: dialogChoiceForm,
  KnownProject: knownProjectForm,
  PressAction: pressActionForm,
  ActionList: actionListForm,
  ExecutionCondition: executionConditionForm,
  Filter: filterForm,
  Sort: sortForm,
  ManageData: manageDataForm,
  StorageField: storageFieldForm,
  SubText: subTextForm,
  SyncTable: syncTableForm,

  // Actions
  AddStoreData: addStoreDataForm,
  ChangeLanguage: changeLanguageForm,
  CheckCondition: checkConditionForm,
  CloseDrawer: closeDrawerForm,
  CloseModal: closeModalForm,
  CognitoForgottenPassword: cognitoForgottenPasswordForm,
  CognitoResetPassword: cognitoResetPasswordForm,
  Delete: deleteForm,
  DeleteCryptedData: deleteCryptedDataForm,
  DialogAction: dialogActionForm,
  DisplayToast: displayToastForm,
  EvaluateLogMetadata: evaluateLogMetadataForm,
  ExecuteExpression: executeExpressionForm,
  ExitApp: exitAppForm,
  GenerateDynamicData: generateDynamicDataForm,
  Link: linkForm,
  ManageDatabase: manageDatabaseForm,
  OpenDrawer: openDrawerForm,
  OpenModal: openModalForm,
  Rotation: rotationForm,
  ScanBarcode: scanBarcodeForm,
  ShareContent: shareContentForm,
  SubmitForm: submitFormForm,
  Synchronization: synchronizationForm,
  TakePicture: takePictureForm,
  TakeVideo: takeVideoForm,
  Update: updateForm,

  // Elements
  BarcodeQuestion: barcodeForm,
  Collection: collectionForm,
  CollectionContainer: collectionContainerForm,
  ConfigManagerMulti: configManagerMultiForm,
  ConfigManagerSingle: configManagerSingleForm,
  DatePickerQuestion: datePickerForm,
  DropdownQuestion: dropdownForm,
  Form: formForm,
  GridContainer: gridContainerForm,
  GroupContainer: groupContainerForm,
  ListBasic: listForm,
  MediaQuestion: mediaForm,
  OverlayContainer: overlayContainerForm,
  Picture: pictureForm,
  SynchroEmbedded: synchroEmbeddedForm,
  Table: tableForm,
  TimePickerQuestion: timePickerForm,
  Video: videoForm,
  Button: buttonForm,
  Label: labelForm,
  LabelAndTextQuestion: labelAndTextForm,
  SubmitButton: submitButtonForm,
  TextboxQuestion: textboxForm,
};
