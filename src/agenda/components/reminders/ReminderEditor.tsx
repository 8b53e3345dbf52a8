import moment from 'moment';
import { type ReactNode, useId, useState } from 'react';
