import { handleImages } from './expense_images'

export const expensePicController = { handleImages }
