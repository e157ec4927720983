/** Settings, deletion, the password and the small pages: English, German. */
export default `
Deletion|Löschen
Type:|Art:
By:|Auswahl:
Date to:|Bis:
Sync Table|Sendeliste
Daily Tasks|Tagesaufgaben
Select all|Alle auswählen
Not sent: %1|Nicht gesendet: %1
There are no records of the selected type|Von dieser Art gibt es keine Einträge
No Records Selected|Es ist nichts ausgewählt
Please Select|Bitte auswählen
Delete Record?|Löschen?
Are you sure you want to Delete selected %1 from the device?|Möchten Sie die ausgewählten %1 wirklich vom Gerät löschen?
1 change has not been sent to the office. It will be lost.|1 Änderung wurde noch nicht ans Büro gesendet. Sie geht verloren.
%1 changes have not been sent to the office. They will be lost.|%1 Änderungen wurden noch nicht ans Büro gesendet. Sie gehen verloren.
Clear Table?|Sendeliste leeren?
Are you sure you want to clear the sync table? This will remove everything from your sync list, but it will not remove any data from your device.|Möchten Sie die Sendeliste wirklich leeren? Die Daten bleiben auf dem Gerät, werden aber nicht mehr gesendet.
Changes that the office will then never get: %1|Änderungen, die das Büro dann nie erhält: %1
Refresh Settings?|Einstellungen zurücksetzen?
Are you sure you want to reset all settings to defaults?|Möchten Sie wirklich alle Einstellungen zurücksetzen?
Settings Reset|Zurückgesetzt
Settings have now been Reset.|Die Einstellungen wurden zurückgesetzt.
Your settings could not be reset. Please try again later.|Die Einstellungen konnten nicht zurückgesetzt werden. Bitte versuchen Sie es später.
The theme decides this. Switch the theme off first.|Das bestimmt das Farbschema. Schalten Sie es zuerst aus.
Your office has no settings for you to change.|Ihr Büro hat keine Einstellungen freigegeben.
Old Password:|Altes Passwort:
New Password:|Neues Passwort:
Confirm New Password:|Neues Passwort wiederholen:
Show password|Passwort anzeigen
Change Password Failed|Passwort nicht geändert
Change Password Done|Passwort geändert
Please enter new password.|Bitte geben Sie ein neues Passwort ein.
Password does not match the confirm password.|Die beiden neuen Passwörter stimmen nicht überein.
New password and current password are the same.|Das neue Passwort ist dasselbe wie das alte.
Password has been changed successfully. Please re-login.|Das Passwort wurde geändert. Bitte melden Sie sich neu an.
Error Changing Password. Please Try Again Later.|Das Passwort konnte nicht geändert werden. Bitte versuchen Sie es später.
Under Construction ...|In Arbeit ...
Take Photo|Foto aufnehmen
There are no photos on this device.|Auf diesem Gerät gibt es keine Fotos.
Add Claim|Schaden melden
Claims are not kept on this device.|Schadensmeldungen werden auf diesem Gerät nicht gespeichert.
Client Survey|Kundenbesichtigung
Add Room|Raum hinzufügen
Add Photos|Fotos hinzufügen
Test tools|Testwerkzeuge
Import Backup|Sicherung einlesen
Import complete|Die Sicherung wurde eingelesen
This file is not a whole Tavu backup. Nothing was changed.|Diese Datei ist keine vollständige Tavu-Sicherung. Es wurde nichts geändert.
`;
