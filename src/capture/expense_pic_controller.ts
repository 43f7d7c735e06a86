import { handleImages } from './expense_images'
import { signImages } from './signing'

export const expensePicController = { handleImages, signImages }
